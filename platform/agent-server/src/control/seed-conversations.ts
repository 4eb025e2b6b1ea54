/*
 * Writes sample conversations straight to disk, one folder each with an events file and a record.
 * Three of them get events from the helpers at the end, the others an empty file. The age of a
 * conversation is counted back from the moment of the call, while the times inside its events are
 * fixed, so the two need not agree. A second call leaves existing conversations alone but writes
 * the report file again.
 */
import { existsSync, mkdirSync, utimesSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { ConversationEvent, ConversationInfo } from "@velquin/agent-server-client";
import { EVENTS_FILE } from "../conversations/conversation.ts";
import { writeRecord } from "../conversations/conversation-record.ts";

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

/**
 * Used as the file in the project folder, as the text in the action and as the new content in the
 * observation, so that the events agree with what is on disk.
 */
const REPORT = `# Release report

Version 0.2 is nearly ready.

## Release snapshot

| Area | Status | Next step |
| --- | --- | --- |
| Installer | done | none |
| Documentation | in progress | review the upgrade guide |
| Tests | failing on one system | find out why |

## Highlights

- The first start takes half the time.
- Conversations can be searched.
- Three old bugs are gone.
`;

/** Wider than the column that messages have. */
const TABLE = ["Feature", "---", "Edits files", "Runs commands", "Plans", "Browses", "Searches"]
  .map((cell) => {
    // The header row is filled with "Agent" and the rule under it with "---"; the other rows get
    // "yes". Each row has its label and ten more cells, eleven columns in all.
    const others = { Feature: "Agent", "---": "---" }[cell] ?? "yes";
    return `| ${[cell, ...Array.from({ length: 10 }, () => others)].join(" | ")} |`;
  })
  .join("\n");

/** Conversations to try the page with: of several ages and states, and one with a long history. */
export function seedConversations(directory: string, projectFolder: string): void {
  mkdirSync(projectFolder, { recursive: true });
  writeFileSync(join(projectFolder, "tavrel.md"), REPORT);
  // Makes one conversation that was last updated `age` milliseconds ago. `events` is split off
  // because it goes into a file of its own. The rest is spread last into the record's info, so a
  // given `sandbox_status` of "ERROR" replaces the null that stands there by default.
  const seed = (
    id: string,
    title: string,
    age: number,
    { events = [], ...info }: Partial<ConversationInfo> & { events?: ConversationEvent[] } = {},
  ) => {
    const folder = join(directory, id);
    // What is there already stays, so changes made while trying the page survive another call; its
    // dates are not renewed either.
    if (existsSync(folder)) return;
    mkdirSync(folder, { recursive: true });
    const updated = new Date(Date.now() - age);
    const file = join(folder, EVENTS_FILE);
    // One JSON text per line, with a line break after the last one too. No events give an empty
    // file.
    writeFileSync(file, events.map((event) => `${JSON.stringify(event)}\n`).join(""));
    // Without this the file would carry the time of writing, and not the moment that the record
    // names as `updated_at`.
    utimesSync(file, updated, updated);
    writeRecord(folder, {
      info: {
        id,
        title,
        created_at: updated.toISOString(),
        updated_at: updated.toISOString(),
        execution_status: "idle",
        sandbox_status: null,
        agent: { kind: "Agent", llm: { model: "openai/gpt-5.6-sol" }, mcp_config: {} },
        workspace: { working_dir: projectFolder },
        tags: {},
        max_budget_per_run: null,
        parent_conversation_id: null,
        sub_conversation_ids: [],
        launched_agent_profile: null,
        secret_registry: { secret_sources: {} },
        ...info,
      },
      request: {
        agent_profile_id: "",
        workspace: { kind: "LocalWorkspace", working_dir: projectFolder },
        client_tools: [],
        confirmation_policy: { kind: "NeverConfirm" },
        max_iterations: 500,
        stuck_detection: true,
        autotitle: true,
        worktree: false,
        tags: {},
      },
      secrets: {},
      router: { enabled: true, routes: [], selection: { mode: "auto" } },
    });
  };

  seed("1", "My New Project", 0, { tags: { project: "vault", work: "" } });
  // Two days are 172,800,000 ms, so this one counts as updated 48 hours before the call.
  seed("2", "Repo Testing", 2 * DAY);
  seed("3", "Another Project", 5 * DAY);
  seed("4", "Archived Project", 10 * DAY, { sandbox_status: "MISSING" });
  seed("5", "Errored Project", 7 * DAY, { sandbox_status: "ERROR" });
  seed("pagination-local", "Local pagination fixture", 6 * DAY, { events: manyMessages() });
  seed("table-demo", "Wide table demo", DAY, {
    events: [
      message("table-demo-user-1", "2026-06-23T12:00:00.000Z", "user", "Compare coding agents."),
      message(
        "table-demo-agent-1",
        "2026-06-23T12:01:00.000Z",
        "assistant",
        `Here they are:\n\n${TABLE}`,
      ),
    ],
  });
  seed("tavrel-demo", "Generated tavrel demo", 12 * HOUR, { events: reportEvents() });
}

function message(
  id: string,
  timestamp: string,
  role: "user" | "assistant",
  text: string,
): ConversationEvent {
  // The role stays as it is inside `llm_message`, but the event's source has another word for it:
  // "assistant" becomes "agent".
  return {
    id,
    timestamp,
    kind: "MessageEvent",
    source: role === "user" ? "user" : "agent",
    llm_message: { role, content: [{ type: "text", text }] },
    activated_skills: [],
    extended_content: [],
  };
}

/** A hundred messages, a minute apart; two of them have the same time. */
function manyMessages(): ConversationEvent[] {
  // The minute equals the number, so message 1 is at 00:01. `Date.UTC` carries minutes above 59
  // into the hour, which puts message 100 at 01:40. Its months count from 0, so 4 is May.
  return Array.from({ length: 100 }, (_, index) => {
    const number = index + 1;
    // Messages 50 and 51 both get minute 50, and no message has minute 51. Paging that goes by
    // time alone could skip or repeat one of the two where a page ends.
    const minute = number === 51 ? 50 : number;
    const time = new Date(Date.UTC(2026, 4, 13, 0, minute)).toISOString();
    const id = `local-pagination-message-${number}`;
    return message(id, time, "assistant", `Local pagination message ${number}`);
  });
}

/**
 * One use of a tool in four events: the request, the action, its observation and the closing
 * message. The observation points back through `action_id` and shares the `tool_call_id`, so these
 * ids must be changed together.
 */
function reportEvents(): ConversationEvent[] {
  // Takes a single digit: 3 gives 12:00:03, but 10 would give the seconds "010", which is no valid
  // time.
  const at = (second: number) => `2026-07-29T12:00:0${second}.000Z`;
  const call = { tool_name: "file_editor", tool_call_id: "tavrel-demo-tool-call" };
  // Spread into both the action and the observation, so that they name the same file. The path is
  // relative to the working folder, where `seedConversations` writes the report.
  const edit = { command: "create", path: "tavrel.md" };
  return [
    message("tavrel-demo-user", at(0), "user", "Write a concise project report in Markdown."),
    {
      id: "tavrel-demo-action",
      timestamp: at(1),
      kind: "ActionEvent",
      source: "agent",
      thought: [],
      thinking_blocks: [],
      action: { kind: "FileEditorAction", ...edit, file_text: REPORT },
      ...call,
      llm_response_id: "tavrel-demo-response",
      security_risk: "LOW",
    },
    {
      id: "tavrel-demo-observation",
      timestamp: at(2),
      kind: "ObservationEvent",
      source: "environment",
      ...call,
      action_id: "tavrel-demo-action",
      observation: {
        kind: "FileEditorObservation",
        is_error: false,
        content: [{ type: "text", text: "Created tavrel.md" }],
        ...edit,
        output: "Created tavrel.md",
        prev_exist: false,
        old_content: null,
        new_content: REPORT,
        error: null,
      },
    },
    message(
      "tavrel-demo-agent",
      at(3),
      "assistant",
      "The report is written. Open it from the file above.",
    ),
  ];
}
