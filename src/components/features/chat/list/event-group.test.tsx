// @vitest-environment jsdom
import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import type { SessionActivityEntry } from "#/stores/session-activity-store.ts";
import type { UiEvent } from "#/types/conversation-event.ts";
import { EventGroup } from "./event-group.tsx";
import type { Step } from "./group-conversation-rows.ts";
import { SessionActivityDetails } from "./session-activity-details.tsx";

// The helper below looks for the only button on the screen, so groups of earlier tests must be
// gone.
afterEach(cleanup);

/**
 * Builds an action step whose kind also serves as its ids. Two steps of the same kind therefore
 * share an id, and the cast allows the fields that don't matter here to be left out.
 */
const call = (kind: string, fields = {}): Step => ({
  index: 0,
  event: {
    kind: "ActionEvent",
    id: kind,
    source: "agent",
    timestamp: "2026-01-01T00:00:00",
    tool_name: "tool",
    tool_call_id: kind,
    action: { kind, ...fields },
    thought: [],
  } as object as UiEvent,
});
const think = call("ThinkAction");
const run = call("TerminalAction");
const search = call("GrepAction");
const edit = call("FileEditorAction", { command: "create" });
/**
 * Differs from `edit` in the command alone, which is what separates reading from editing.
 */
const view = call("FileEditorAction", { command: "view" });

/**
 * Turns an action step into its answered form: the event becomes the reply, and the former event
 * moves to `action`, where the title and the category are taken from.
 */
const answer = (step: Step, fields: object): Step => ({
  index: 0,
  action: step.event as Step["action"],
  event: {
    id: "answer",
    source: "environment",
    timestamp: "2026-01-01T00:00:00",
    action_id: step.event.id,
    ...fields,
  } as object as UiEvent,
});
const rejected = answer(run, { rejection_reason: "No" });
const failed = answer(run, {
  observation: { kind: "TerminalObservation", is_error: true, exit_code: 1 },
});

/**
 * The phase is unfinished, so its label must win over the steps that are passed along with it.
 */
const sandbox = { phase: "pending", steps: ["WAITING_FOR_SANDBOX"], sandboxFromWarmPool: true };
const createSession = (fields: object) =>
  ({ id: "s", kind: "resume", steps: [], ...fields }) as object as SessionActivityEntry;

/**
 * `liveStep` stands for three cases: undefined for a group at rest, null for an agent at work
 * without a known step, and a step for what it is doing now.
 */
function renderGroup(steps: Step[], session?: object, liveStep?: Step | null): string {
  const row = { steps, startIndex: 0, reasoning: [] };
  render(
    <EventGroup
      row={{ kind: "group", ...row, session: session && createSession(session) }}
      isLive={liveStep !== undefined}
      liveStep={liveStep ?? undefined}
      isOpen={false}
      onOpenChange={() => {}}
    >
      Steps
    </EventGroup>,
  );
  // The text of the whole button, so a mark for a refusal appears right after the title.
  return screen.getByRole("button").textContent;
}

// Goes through the title's order of precedence: thoughts don't count, a single step gives its own
// title, several are summed up, a live step beats the summary, and a session wins until it is
// complete.
test.each<[string, Step[], object?, (Step | null)?]>([
  ["THINKING$TITLE", [think]],
  ["ACTION_MESSAGE$RUN", [think, run]],
  ["EVENT_GROUP$RAN_COMMANDS EVENT_GROUP$RAN_SEARCHES", [run, think, search, run]],
  ["EVENT_GROUP$READ_FILES EVENT_GROUP$MADE_EDITS", [view, edit]],
  ["ACTION_MESSAGE$GREP", [run, search], undefined, search],
  ["ACTION_MESSAGE$THINK", [run, search], undefined, null],
  ["EVENT_GROUP$ALLOCATING_WARM_SANDBOX", [run], sandbox],
  ["EVENT_GROUP$CONNECTING_AGENT", [], { phase: "connecting" }],
  ["COMMON$ERROR", [run], { phase: "failed" }, null],
  ["EVENT_GROUP$SESSION_RESUMED", [], { phase: "complete" }],
  ["ACTION_MESSAGE$RUN", [run], { phase: "complete" }],
])("the line reads %s", (text, steps, session, liveStep) => {
  // Without translations the separator shows up as its key, which is turned into a space to keep
  // the table readable.
  const shown = renderGroup(steps, session, liveStep);
  expect(shown.replaceAll("EVENT_GROUP$SUMMARY_SEPARATOR", " ")).toBe(text);
});

test("what failed or was refused does not look done while it is folded away", () => {
  // The refused step is not counted, so the failed command and the search make up the summary, and
  // the refusal is added behind it.
  expect(renderGroup([failed, rejected, search])).toBe(
    "EVENT_GROUP$RAN_COMMANDSEVENT_GROUP$SUMMARY_SEPARATOREVENT_GROUP$RAN_SEARCHESEVENT$REJECTED",
  );
  expect(screen.getByRole("img", { name: "COMMON$ERROR" })).toBeTruthy();
  // Removes the first group within the same test, since `getByRole` throws when it finds two
  // buttons.
  cleanup();
  // Two refusals leave no counts and no single step, so the title comes from the first refused
  // one.
  expect(renderGroup([rejected, rejected])).toBe("ACTION_MESSAGE$RUNEVENT$REJECTED");
});

test("a session lists each of its steps once", () => {
  // Four recorded steps have to come down to two list items.
  const steps = ["WAITING_FOR_SANDBOX", "STARTING_CONVERSATION", "READY", "ERROR"];
  const session = createSession({ ...sandbox, steps });
  render(<SessionActivityDetails session={session} nested={false} />);
  expect(screen.getAllByRole("listitem").map(({ textContent }) => textContent)).toEqual([
    "EVENT_GROUP$WARM_SANDBOX_ALLOCATION",
    "EVENT_GROUP$AGENT_CONNECTION",
  ]);
});
