import { randomUUID } from "node:crypto";
import type { ToolCallContent, ToolCallUpdate } from "@agentclientprotocol/sdk";
import type { AcpToolCallEvent, ConversationEvent } from "@velquin/agent-server-client";
import { isRecord } from "../../../server-kit/src/json/is-record.ts";
import { mapTexts } from "../../../server-kit/src/json/map-texts.ts";
import { boundedOutput } from "../../../server-kit/src/programs/bounded-output.ts";
import type { SecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";
import type { NewEvent } from "../agent/agent-session.ts";

type CallState = Omit<AcpToolCallEvent, "id" | "timestamp">;
type Call = { state: CallState; /** What the last event told. */ stored: string };

const MAX_TEXT_LENGTH = 100_000;
const STOPPED = "Stopped before there was a result.";

const isOpen = ({ status }: Pick<AcpToolCallEvent, "status">) =>
  status === "pending" || status === "in_progress";

/** The tool calls of an agent, as they go on. */
export function openToolCalls() {
  // Agents number their calls anew in each session, but a conversation may have several: a number
  // whose call has ended may begin another one.
  const calls = new Map<string, Call>();

  function apply(change: ToolCallUpdate, begins: boolean): Call {
    const last = calls.get(change.toolCallId);
    const known = begins && last && !isOpen(last.state) ? undefined : last;
    const state: CallState = known?.state ?? {
      kind: "ACPToolCallEvent",
      source: "agent",
      tool_call_id: randomUUID(),
      tool_kind: "other",
      title: "",
      status: "pending",
      is_error: false,
      content: [],
    };
    const status = change.status ?? state.status;
    const call = {
      stored: known?.stored ?? "",
      state: {
        ...state,
        status,
        is_error: status === "failed",
        tool_kind: change.kind ?? state.tool_kind,
        title: change.title ?? state.title,
        content: change.content ? mergeContent(state.content, change.content) : state.content,
        ...(change.rawInput !== undefined && {
          raw_input: mergeInput(state.raw_input, change.rawInput),
        }),
        ...(change.rawOutput !== undefined && { raw_output: change.rawOutput }),
      },
    };
    calls.set(change.toolCallId, call);
    return call;
  }

  return {
    /** Gives what is to be stored. Output that only grows is left for the next status. */
    take(change: ToolCallUpdate, { begins = false } = {}): NewEvent | null {
      const call = apply(change, begins);
      const { status, title, raw_input } = call.state;
      const news = JSON.stringify([status, title, raw_input]);
      if (news === call.stored) return null;
      call.stored = news;
      return call.state;
    },
    /** The whole call as it waits for somebody to decide about it. */
    ask(change: ToolCallUpdate): CallState {
      const call = apply({ ...change, status: "pending" }, true);
      call.stored = "";
      return call.state;
    },
    /** Ends the calls that will never tell how they ended. */
    close: (): NewEvent[] =>
      [...calls.values()]
        .filter(({ state }) => isOpen(state))
        .map((call) => (call.state = stopped(call.state))),
  };
}

/** Cuts what is too long to be told each time that somebody opens the conversation. */
export function shorten(event: NewEvent, { hide }: SecretMask): NewEvent {
  return mapTexts(event, (text) => {
    if (text.length <= MAX_TEXT_LENGTH) return text;
    const short = boundedOutput(MAX_TEXT_LENGTH);
    short.add(Buffer.from(hide(text)));
    return short.text();
  });
}

export type ToolCalls = ReturnType<typeof openToolCalls>;

const stopped = (call: CallState): CallState => ({
  ...call,
  status: "failed",
  is_error: true,
  raw_output: STOPPED,
});

/** Ends the calls that a history has left open: its server was gone before they were. */
export function endOpenCalls(history: readonly ConversationEvent[]): NewEvent[] {
  const last = new Map<string, AcpToolCallEvent>();
  for (const event of history) {
    if (event.kind === "ACPToolCallEvent") last.set(event.tool_call_id, event);
  }
  return [...last.values()]
    .filter(isOpen)
    .map(({ id: _id, timestamp: _timestamp, parent_id: _parent, ...call }) => stopped(call));
}

/** When agents ask whether they may, many leave out what they have told before. */
const mergeInput = (known: unknown, input: unknown) =>
  isRecord(known) && isRecord(input) ? { ...known, ...input } : input;

/** What an edit has changed stays to be seen when the agent tells how it went. */
function mergeContent(known: unknown[], content: ToolCallContent[]): unknown[] {
  const isDiff = (item: unknown) => isRecord(item) && item.type === "diff";
  return [...(content.some(isDiff) ? [] : known.filter(isDiff)), ...content.map(toStored)];
}

/** As the API has it; what it doesn't know stays as it came. */
function toStored(item: ToolCallContent): unknown {
  if (item.type !== "diff") return item;
  const { path, oldText, newText } = item;
  return { type: "diff", path, ...(oldText != null && { old_text: oldText }), new_text: newText };
}
