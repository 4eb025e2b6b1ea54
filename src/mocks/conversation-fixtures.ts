/*
 * Holds the event histories of the sample conversations, keyed by conversation id. Two are
 * generated lists of a hundred messages for paging, one shows a wide table, and one plays through
 * the writing of a report by a file tool. Events are listed from oldest to newest, with times
 * counted from a fixed start, so they are the same on every load. The report text is exported as
 * well, so that it can also be served as a file.
 */
import type {
  ActionEvent,
  ConversationEvent,
  MessageEvent,
  ObservationEvent,
} from "@velquin/agent-server-client";
import TABLE from "./wide-table.md?raw";
import REPORT from "./tavrel.md?raw";

/**
 * The speaker is recorded twice under different names: the role "assistant" becomes the source
 * "agent".
 */
const createMessage = (
  id: string,
  time: number,
  role: "user" | "assistant",
  text: string,
): MessageEvent => ({
  id,
  timestamp: new Date(time).toISOString(),
  source: role === "user" ? "user" : "agent",
  kind: "MessageEvent",
  llm_message: { role, content: [{ type: "text", text }] },
  activated_skills: [],
  extended_content: [],
});

const MINUTE = 60_000;
/**
 * Date.UTC counts months from zero, so 4 is May.
 */
const PAGINATION_START = Date.UTC(2026, 4, 13);

/**
 * The label makes both text and id: the first local one reads "Local pagination message 1" and has
 * the id local-pagination-message-1. Number 51 takes the time of number 50 and leaves its own
 * minute empty, so time alone cannot tell these two apart or serve as a unique page marker.
 */
const createPaginationEvents = (label: string): ConversationEvent[] =>
  Array.from({ length: 100 }, (_, index) => {
    const number = index + 1;
    const id = `${label.toLowerCase().replaceAll(" ", "-")}-${number}`;
    // Two share a time, as events do that are written in one go.
    const time = PAGINATION_START + (number === 51 ? 50 : number) * MINUTE;
    return createMessage(id, time, "assistant", `${label} ${number}`);
  });

const TABLE_START = Date.UTC(2026, 5, 23, 12);

const REPORT_START = Date.UTC(2026, 6, 29, 12);
const REPORT_PATH = "tavrel.md";
/**
 * Spread into both the action and the observation, so that the two carry the same call id and can
 * be paired.
 */
const REPORT_CALL = { tool_name: "file_editor", tool_call_id: "tavrel-demo-tool-call" };

/**
 * Comes one second after the user's message. The full text is in the action, while the arguments
 * of the tool call name only the command and the path.
 */
const REPORT_ACTION: ActionEvent = {
  id: "tavrel-demo-action",
  timestamp: new Date(REPORT_START + 1000).toISOString(),
  source: "agent",
  kind: "ActionEvent",
  thought: [],
  thinking_blocks: [],
  action: {
    kind: "FileEditorAction",
    command: "create",
    path: REPORT_PATH,
    file_text: REPORT,
    old_str: null,
    new_str: null,
    insert_line: null,
    view_range: null,
  },
  ...REPORT_CALL,
  tool_call: {
    id: REPORT_CALL.tool_call_id,
    type: "function",
    function: {
      name: REPORT_CALL.tool_name,
      arguments: JSON.stringify({ command: "create", path: REPORT_PATH }),
    },
  },
  llm_response_id: "tavrel-demo-response",
  security_risk: "LOW",
};

/**
 * Follows the action by one second and points back to it by id. Its new content is the same text
 * that the action wrote.
 */
const REPORT_OBSERVATION: ObservationEvent = {
  id: "tavrel-demo-observation",
  timestamp: new Date(REPORT_START + 2000).toISOString(),
  source: "environment",
  kind: "ObservationEvent",
  ...REPORT_CALL,
  action_id: REPORT_ACTION.id,
  observation: {
    kind: "FileEditorObservation",
    command: "create",
    output: `Created ${REPORT_PATH}`,
    path: REPORT_PATH,
    prev_exist: false,
    old_content: null,
    new_content: REPORT,
    error: null,
  },
};

/**
 * The workspace route serves this same text, so the opened file matches the events.
 */
export { REPORT };

/** By conversation. */
export const MOCK_EVENTS = new Map<string, ConversationEvent[]>([
  ["pagination-local", createPaginationEvents("Local pagination message")],
  ["pagination-cloud", createPaginationEvents("Cloud pagination message")],
  [
    "table-demo",
    [
      createMessage(
        "table-demo-user-1",
        TABLE_START,
        "user",
        "Compare ten coding agents in one wide table.",
      ),
      createMessage("table-demo-agent-1", TABLE_START + MINUTE, "assistant", TABLE),
    ],
  ],
  [
    "tavrel-demo",
    [
      createMessage(
        "tavrel-demo-user",
        REPORT_START,
        "user",
        "Write a concise project report in Markdown.",
      ),
      REPORT_ACTION,
      REPORT_OBSERVATION,
      createMessage(
        "tavrel-demo-agent",
        REPORT_START + 3000,
        "assistant",
        "The report is ready. Open it from the file chip above.",
      ),
    ],
  ],
]);
