/*
 * Turns the events of a conversation into the flat list of rows that the Markdown and HTML writers
 * print. Events first pass through the chat's render list and its visibility rules, then through
 * the chat's grouping, and each one left becomes no row, one row or several. A map of actions by
 * id connects observations and rejections with the step they answer. What the agent thought with a
 * step comes before that step's own row, and a set shared by the helpers of one run keeps it from
 * being written twice.
 */
import type { ActionEvent, MessageEvent, ObservationEvent } from "@velquin/agent-server-client";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { createRenderList, upsertUiEvent } from "#/stores/render-list.ts";
import type { ConversationEvent, UiEvent } from "#/types/conversation-event.ts";
import { getAskUserAnswerEventIds } from "#/utils/conversations/ask-user-answers.ts";
import {
  isAskUserAnswerEvent,
  isAskUserObservation,
  isChatVisibleEvent,
} from "#/utils/conversations/chat-visibility.ts";
import {
  isACPToolCallEvent,
  isActionEvent,
  isAgentErrorEvent,
  isClassifyAndSwitchLLMObservation,
  isFinishAction,
  isGoalUpdate,
  isHookExecutionEvent,
  isMessageEvent,
  isObservationEvent,
  isSwitchLLMObservation,
  isUserRejectionEvent,
} from "#/utils/conversations/event-guards.ts";
import { getToolFamily } from "#/utils/conversations/tool-families.ts";
import { cutText, joinTextParts, readText } from "#/utils/conversations/tool-record.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { getGroupParts, groupConversationRows } from "../list/group-conversation-rows.ts";
import { getMessageDisplayText } from "../messages/message-display-text.ts";
import { getAcpToolCallDetailsText } from "../steps/acp-details.ts";
import { getActionDetailsText, getObservationDetailsText } from "../steps/event-details.ts";
import {
  type ActionMap,
  buildActionMap,
  getReasoningText,
  getThoughtText,
  splitThinkTag,
} from "../steps/event-texts.ts";
import { stripAcpTitleVerb } from "../steps/title-descriptor.ts";
import { collapse, translatePlainly } from "./transcript-texts.ts";

/**
 * The writers choose their layout by `kind`. Empty `details` mean that a tool row is printed as a
 * bare summary with nothing to unfold.
 */
type RowContent =
  | { kind: "message"; author: "user" | "assistant"; content: string }
  | { kind: "note"; summary: string; content: string }
  | { kind: "error"; content: string }
  | { kind: "tool"; summary: string; details: string };
export type TranscriptRow = RowContent & { timestamp: string };

const HOOK_COMMAND_LENGTH = 100;

/**
 * Keyed by unknown because the status comes from an event value of unchecked shape and can be
 * looked up without a cast.
 */
const GOAL_STATUS_KEYS: ReadonlyMap<unknown, string> = new Map([
  ["running", I18nKey.GOAL$STATUS_RUNNING],
  ["complete", I18nKey.GOAL$STATUS_COMPLETE],
  ["capped", I18nKey.GOAL$STATUS_CAPPED],
  ["interrupted", I18nKey.GOAL$STATUS_INTERRUPTED],
]);

/** What other kinds know is no more than their JSON. */
const KINDS_WITH_DETAILS =
  /^(?:Browser\w*|ExecuteBash|FileEditor|Glob|Grep|InvokeSkill|MCPTool|StrReplaceEditor|TaskTracker|Terminal|Think|TavrelUI|SwitchLLM|ClassifyAndSwitchLLM)(?:Action|Observation)$/;

/**
 * Blank parts are dropped before joining, so an absent text leaves no gap of empty lines.
 */
const joinParagraphs = (...texts: unknown[]): string =>
  texts
    .map((text) => readText(text).trim())
    .filter(Boolean)
    .join("\n\n");

/**
 * An array of one row or none, so that callers can spread the result and blank text leaves no
 * empty message behind.
 */
const say = (author: "user" | "assistant", content: string): RowContent[] =>
  content.trim() ? [{ kind: "message", author, content: content.trim() }] : [];

/**
 * "FileEditorAction" becomes "File Editor". Only a small letter before a capital makes a break, so
 * "MCPToolAction" becomes "MCPTool".
 */
const humaniseKind = (kind: string): string =>
  kind
    .replace(/(?:Action|Observation)$/, "")
    .replace(/([a-z])([A-Z])/g, "$1 $2")
    .trim();

function summariseAction({ summary, tool_name, action }: ActionEvent): string {
  // A summary such as `terminal: {"command": "ls"}` counts as a dump and is passed over for the
  // tool name, then for the kind. "Fix: the login" stays, since no bracket follows its colon.
  const text = collapse(summary ?? "");
  // Some models put the call itself there.
  const isDump = /^[a-z]\w*\s*:\s*[[{]/i.test(text);
  return (isDump ? "" : text) || collapse(tool_name) || humaniseKind(action.kind);
}

function describeAction(event: ActionEvent): string {
  const { action } = event;
  if (getToolFamily(action) === "subagent") {
    return joinParagraphs(
      `${i18n.t(I18nKey.TASK$SUBAGENT)} ${readText(action.subagent_type)}`,
      `${i18n.t(I18nKey.TASK$QUERY)}:\n${readText(action.prompt)}`,
    );
  }
  // The pattern is anchored at both ends: "GlobAction" gets its details, while a kind that merely
  // contains "Glob" gets none.
  return KINDS_WITH_DETAILS.test(action.kind) ? getActionDetailsText(event) : "";
}

function describeObservation(event: ObservationEvent, action: ActionEvent | undefined): string {
  const { observation } = event;
  if (getToolFamily(observation) !== "subagent") {
    return KINDS_WITH_DETAILS.test(observation.kind) ? getObservationDetailsText(event) : "";
  }
  // An empty value makes the whole line empty, label included, and joinParagraphs then leaves it
  // out.
  const line = (key: string, value: string, separator = " ") =>
    value && `${i18n.t(key)}${separator}${value}`;
  // The prompt is taken from the action that started the subagent, not from the observation.
  const prompt = readText(action?.action.prompt);
  return joinParagraphs(
    line(I18nKey.TASK$SUBAGENT, readText(observation.subagent)),
    line(I18nKey.TASK$TASK_ID, readText(observation.task_id)),
    line(I18nKey.TASK$QUERY, prompt, ":\n"),
    line(I18nKey.TASK$RESULT, joinTextParts(observation.content), ":\n"),
  );
}

function writeQuestion({ action }: ActionEvent): string {
  const options = Array.isArray(action.options) ? action.options.filter(isRecord) : [];
  // `recommended` counts from 0 and the printed numbers from 1: with a value of 1 the mark stands
  // on the line that begins with "2.".
  const lines = options.map(({ label, consequence }, index) => {
    const mark =
      index === action.recommended ? ` (${translatePlainly(I18nKey.ASK_USER$RECOMMENDED)})` : "";
    const then = readText(consequence);
    return `${index + 1}. ${readText(label)}${mark}${then && `\n${then}`}`;
  });
  return joinParagraphs(action.question, ...lines);
}

function noteSwitch(name: string, model: unknown, reason: unknown): RowContent {
  // Gives an empty string for an empty value, so that the filter below removes the line with its
  // label.
  const line = (key: string, value: unknown) => {
    const text = readText(value);
    return text && `${i18n.t(key)}: ${text}`;
  };
  return {
    kind: "note",
    summary: translatePlainly(I18nKey.MODEL$SWITCHED_TO_PROFILE, { name }),
    content: [
      line(I18nKey.TRANSCRIPT_EXPORT$MODEL, model),
      line(I18nKey.TRANSCRIPT_EXPORT$REASON, reason),
    ]
      .filter(Boolean)
      .join("\n"),
  };
}

function writeMessage(event: MessageEvent): RowContent[] {
  const text = getMessageDisplayText(event).trim();
  if (event.source !== "agent") return say("user", text);
  // Reasoning inside the message text gets a row of its own ahead of the answer. If either half is
  // blank, `say` drops it.
  const { reasoning, message } = splitThinkTag(text, false);
  return [...say("assistant", reasoning), ...say("assistant", message)];
}

function writeObservation(event: ObservationEvent, action: ActionEvent | undefined): RowContent[] {
  const { observation } = event;
  // The question and its options are in the action, so without the action this falls through to an
  // ordinary tool row.
  if (action && isAskUserObservation(event)) return say("assistant", writeQuestion(action));
  // A switch that failed changed nothing worth a note; it goes on to the tool row below, where its
  // details can be shown.
  if (!observation.is_error) {
    const { active_model } = observation;
    if (isSwitchLLMObservation(event)) {
      return [noteSwitch(readText(observation.profile_name), active_model, observation.reason)];
    }
    if (isClassifyAndSwitchLLMObservation(event)) {
      const name = readText(observation.model);
      // Without a model name there is nothing to announce, and the observation leaves no row at
      // all.
      return name ? [noteSwitch(name, active_model, observation.chosen_class)] : [];
    }
  }
  const summary = action
    ? summariseAction(action)
    : collapse(event.tool_name) || humaniseKind(observation.kind);
  return [{ kind: "tool", summary, details: describeObservation(event, action) }];
}

/**
 * The order of the checks matters. A finish action must be caught before the general test for
 * actions, or the agent's closing message would be printed as a tool row.
 */
function writeEvent(event: UiEvent, actions: ActionMap): RowContent[] {
  if (isAskUserAnswerEvent(event)) {
    return say("user", joinParagraphs(event.option_label, event.text));
  }
  if (isMessageEvent(event)) return writeMessage(event);
  if (isAgentErrorEvent(event)) return [{ kind: "error", content: event.error }];
  if (isFinishAction(event)) return say("assistant", readText(event.action.message));
  if (isActionEvent(event)) {
    return [{ kind: "tool", summary: summariseAction(event), details: describeAction(event) }];
  }
  if (isObservationEvent(event)) return writeObservation(event, actions.get(event.action_id));
  if (isUserRejectionEvent(event)) {
    const action = actions.get(event.action_id);
    const name = action ? summariseAction(action) : collapse(event.tool_name);
    const summary = `${name} (${i18n.t(I18nKey.EVENT$REJECTED)})`;
    return [{ kind: "tool", summary, details: event.rejection_reason }];
  }
  if (isACPToolCallEvent(event)) {
    const summary = collapse(stripAcpTitleVerb(event)) || i18n.t(I18nKey.TRANSCRIPT_EXPORT$TOOL);
    return [{ kind: "tool", summary, details: getAcpToolCallDetailsText(event) }];
  }
  if (isHookExecutionEvent(event)) {
    const command = cutText(collapse(event.hook_command), HOOK_COMMAND_LENGTH, "…");
    return [
      {
        kind: "tool",
        summary: i18n.t(I18nKey.TRANSCRIPT_EXPORT$HOOK, { command }),
        details: joinParagraphs(event.reason, event.error, event.stdout, event.stderr),
      },
    ];
  }
  // The value has no known shape until isRecord has passed, and the same goes for the verdict
  // inside it.
  if (isGoalUpdate(event) && isRecord(event.value)) {
    const { status, objective, verdict } = event.value;
    const missing = isRecord(verdict) ? verdict.missing : "";
    return [
      {
        kind: "note",
        summary: `${i18n.t(I18nKey.GOAL$PREFIX)} ${i18n.t(GOAL_STATUS_KEYS.get(status) ?? "")}`,
        content: joinParagraphs(objective, missing),
      },
    ];
  }
  // Kinds not handled above leave no row, though the thoughts of their action may still have been
  // added by the caller.
  return [];
}

/** What the agent thought and said with a step. */
function writeThoughts(action: ActionEvent): RowContent[] {
  return say("assistant", joinParagraphs(getReasoningText(action), getThoughtText(action)));
}

function selectShownEvents(events: readonly ConversationEvent[]): UiEvent[] {
  const list = createRenderList();
  for (const event of events) {
    try {
      upsertUiEvent(list, event);
    } catch {
      // One event that can't be read takes no others with it.
    }
  }
  // Answers to the agent's questions are kept by id, even where the visibility rule alone would
  // hide them.
  const answerIds = getAskUserAnswerEventIds(events);
  return list.entries
    .toArray()
    .filter((event) => answerIds.has(event.id) || isChatVisibleEvent(event));
}

/** The conversation as a reader of the transcript gets it, in the order of the chat. */
export function buildTranscriptRows(
  events: readonly ConversationEvent[],
  { includeToolDetails }: { includeToolDetails: boolean },
): TranscriptRow[] {
  // Built from all events rather than the shown ones, so that an action which isn't shown itself
  // can still lend its summary and thoughts to its observation.
  const actions = buildActionMap(events);
  const rows: TranscriptRow[] = [];
  const spokenFor = new Set<string>();
  const add = (contents: RowContent[], { timestamp }: Pick<UiEvent, "timestamp">) => {
    for (const content of contents) {
      // Changing the row in place is fine here: the write functions make new objects on each call.
      if (content.kind === "tool" && !includeToolDetails) content.details = "";
      rows.push({ ...content, timestamp });
    }
  };
  // The thoughts carry the action's own timestamp, not that of the observation that may have led
  // here.
  function speakFor(action: ActionEvent | undefined): void {
    if (!action || spokenFor.has(action.id)) return;
    spokenFor.add(action.id);
    add(writeThoughts(action), action);
  }
  function addEvent(event: UiEvent): void {
    try {
      if (isActionEvent(event)) speakFor(event);
      // An observation or rejection lets its action speak first. If the action was already shown,
      // the set makes this a no-op.
      if ("action_id" in event) speakFor(actions.get(event.action_id));
      add(writeEvent(event, actions), event);
    } catch {
      // As above.
    }
  }

  // No history has this many events, so a run of steps can't reach the minimum size. Any group
  // that comes back all the same is taken apart below.
  const groups = groupConversationRows(selectShownEvents(events), {
    minSize: Number.MAX_SAFE_INTEGER,
    actions,
  });
  for (const row of groups) {
    if (row.kind === "thought") speakFor(row.action);
    else if (row.kind === "single") addEvent(row.event);
    else {
      // Parts without an event stand for thoughts alone, and their id is that of the action.
      for (const part of getGroupParts(row)) {
        if ("event" in part) addEvent(part.event);
        else speakFor(actions.get(part.id));
      }
    }
  }
  return rows;
}
