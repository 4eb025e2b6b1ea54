/*
 * Tells the events of a conversation apart and narrows their type for the code that handles them.
 * isAgentEvent admits an unknown value on its id, timestamp and source alone, so the guards that
 * go by fields check for themselves the ones they need. The others compare the kind. Small
 * factories build the guards for a tool family, an observation kind, a tool name or a state key on
 * top of the basic ones, so a stricter basic guard narrows those built on it as well.
 */
import type {
  AcpToolCallEvent,
  ActionEvent,
  AgentErrorEvent,
  CondensationEvent,
  ConversationErrorEvent,
  ConversationStateUpdateEvent,
  EventSource,
  HookExecutionEvent,
  MessageEvent,
  ObservationEvent,
  SystemPromptEvent,
  UserRejectObservation,
} from "@velquin/agent-server-client";
import { AUTOMATION_FORM_UPDATE_TOOL_NAME } from "#/constants/automation-form.ts";
import { LAUNCH_CHILD_CONVERSATION_TOOL_NAME } from "#/constants/child-conversation.ts";
import { REQUEST_SECRET_TOOL_NAME } from "#/constants/secret-request.ts";
import { LEGACY_TAVREL_UI_TOOL_NAME, TAVREL_UI_CLIENT_TOOL_NAME } from "#/constants/tavrel-ui.ts";
import type {
  ConversationEvent,
  Stored,
  StreamingDeltaEvent,
  UiEvent,
} from "#/types/conversation-event.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { getToolFamily, type ToolFamily } from "./tool-families.ts";

// Events are told apart by their fields where older servers name the same thing differently, and by
// their kind everywhere else.

const EVENT_SOURCES: ReadonlySet<unknown> = new Set<EventSource>([
  "agent",
  "user",
  "environment",
  "system",
  "hook",
]);

/** The one check of what arrives on the stream. */
export const isAgentEvent = (value: unknown): value is ConversationEvent =>
  isRecord(value) &&
  isFilledText(value.id) &&
  isFilledText(value.timestamp) &&
  EVENT_SOURCES.has(value.source);

/**
 * Goes by the shape of the message and leaves the source open, so messages of the user and of the
 * agent both pass.
 */
export const isMessageEvent = (event: UiEvent): event is Stored<MessageEvent> =>
  "llm_message" in event &&
  isRecord(event.llm_message) &&
  "role" in event.llm_message &&
  "content" in event.llm_message;

/**
 * The role within the message decides here, not the source of the event.
 */
export const isUserMessageEvent = (event: UiEvent): event is Stored<MessageEvent> =>
  isMessageEvent(event) && event.llm_message.role === "user";

/**
 * The tool name has to be a text because isCallOf looks it up in a list, and the action has to be
 * a record with a kind because the family and kind guards read it.
 */
export const isActionEvent = (event: UiEvent): event is Stored<ActionEvent> =>
  event.source === "agent" &&
  "action" in event &&
  isRecord(event.action) &&
  "kind" in event.action &&
  typeof event.tool_name === "string" &&
  typeof event.tool_call_id === "string";

/**
 * Has the source and the action id in common with a rejection; what sets it apart is the
 * observation, which must be a record with a kind.
 */
export const isObservationEvent = (event: UiEvent): event is Stored<ObservationEvent> =>
  event.source === "environment" &&
  "action_id" in event &&
  "observation" in event &&
  isRecord(event.observation) &&
  "kind" in event.observation;

/**
 * Nothing was observed when the user refused, so the reason takes the place of the observation.
 */
export const isUserRejectionEvent = (event: UiEvent): event is Stored<UserRejectObservation> =>
  event.source === "environment" && "action_id" in event && "rejection_reason" in event;

/**
 * Carries a tool name and a call id just as an action does, but an error text instead of the
 * action.
 */
export const isAgentErrorEvent = (event: UiEvent): event is Stored<AgentErrorEvent> =>
  event.source === "agent" &&
  "error" in event &&
  "tool_name" in event &&
  "tool_call_id" in event &&
  typeof event.tool_name === "string" &&
  typeof event.tool_call_id === "string" &&
  typeof event.error === "string";

/**
 * The list of tools must be there too; a prompt without one doesn't pass.
 */
export const isSystemPromptEvent = (event: UiEvent): event is Stored<SystemPromptEvent> =>
  event.source === "agent" &&
  "system_prompt" in event &&
  isRecord(event.system_prompt) &&
  Array.isArray(event.tools);

/**
 * Leaves it to getToolFamily which actions belong together, so a change there reaches the guards
 * made here. The basic guard has to come first, since it makes sure that there is an action to
 * look at.
 */
const isActionOf =
  (family: ToolFamily) =>
  (event: UiEvent): event is Stored<ActionEvent> =>
    isActionEvent(event) && getToolFamily(event.action) === family;

/**
 * The same for what came back from a tool: the family is taken from the observation, not from the
 * action that led to it.
 */
const isObservationOf =
  (family: ToolFamily) =>
  (event: UiEvent): event is Stored<ObservationEvent> =>
    isObservationEvent(event) && getToolFamily(event.observation) === family;

export const isBashActionEvent = isActionOf("command");
export const isThinkAction = isActionOf("think");
export const isFinishAction = isActionOf("finish");
export const isAskUserAction = isActionOf("question");
export const isBashObservationEvent = isObservationOf("command");
export const isThinkObservation = isObservationOf("think");
export const isTaskTrackerObservation = isObservationOf("tasks");
export const isInvokeSkillObservation = isObservationOf("skill");
export const isPlanningFileEditorObservation = isObservationOf("plan");

// Each of these tells something that the others of its family don't.
export const isBrowserNavigateAction = (event: UiEvent): event is Stored<ActionEvent> =>
  isActionEvent(event) && event.action.kind === "BrowserNavigateAction";

/**
 * Compares the exact kind, for cases where the family would be too wide.
 */
const isObservation =
  (kind: string) =>
  (event: UiEvent): event is Stored<ObservationEvent> =>
    isObservationEvent(event) && event.observation.kind === kind;

export const isBrowserObservation = isObservation("BrowserObservation");
export const isSwitchLLMObservation = isObservation("SwitchLLMObservation");
export const isClassifyAndSwitchLLMObservation = isObservation("ClassifyAndSwitchLLMObservation");

/**
 * Goes by the name under which the tool was called, whatever the kind of the action. One of the
 * given names is enough.
 */
const isCallOf =
  (...tools: string[]) =>
  (event: UiEvent): event is Stored<ActionEvent> =>
    isActionEvent(event) && tools.includes(event.tool_name);

/**
 * Accepts the legacy name beside the current one, so calls under either are recognized.
 */
export const isTavrelUIAction = isCallOf(LEGACY_TAVREL_UI_TOOL_NAME, TAVREL_UI_CLIENT_TOOL_NAME);
export const isAutomationFormUpdateAction = isCallOf(AUTOMATION_FORM_UPDATE_TOOL_NAME);
export const isLaunchChildConversationAction = isCallOf(LAUNCH_CHILD_CONVERSATION_TOOL_NAME);
export const isRequestSecretAction = isCallOf(REQUEST_SECRET_TOOL_NAME);

/**
 * The kind alone is compared; which part of the state has changed is told by the key, which
 * isStateUpdate looks at.
 */
export const isConversationStateUpdateEvent = (
  event: UiEvent,
): event is Stored<ConversationStateUpdateEvent> => event.kind === "ConversationStateUpdateEvent";

/**
 * Checks the key and leaves the value alone, so whoever reads the value has to know its form for
 * that key.
 */
const isStateUpdate =
  (key: string) =>
  (event: UiEvent): event is Stored<ConversationStateUpdateEvent> =>
    isConversationStateUpdateEvent(event) && event.key === key;

export const isFullStateUpdate = isStateUpdate("full_state");
export const isExecutionStatusUpdate = isStateUpdate("execution_status");
export const isStatsUpdate = isStateUpdate("stats");
export const isGoalUpdate = isStateUpdate("goal");

export const isConversationErrorEvent = (event: UiEvent): event is Stored<ConversationErrorEvent> =>
  event.kind === "ConversationErrorEvent";
/**
 * Narrows to the type of a conversation error although the kind differs, so both can be handled by
 * the same code.
 */
export const isServerErrorEvent = (event: UiEvent): event is Stored<ConversationErrorEvent> =>
  event.kind === "ServerErrorEvent";
/**
 * For callers to whom it doesn't matter which of the two kinds has failed.
 */
export const isErrorEvent = (event: UiEvent): event is Stored<ConversationErrorEvent> =>
  isConversationErrorEvent(event) || isServerErrorEvent(event);

export const isHookExecutionEvent = (event: UiEvent): event is Stored<HookExecutionEvent> =>
  event.kind === "HookExecutionEvent";
export const isACPToolCallEvent = (event: UiEvent): event is Stored<AcpToolCallEvent> =>
  event.kind === "ACPToolCallEvent";
/**
 * The type isn't wrapped in Stored here, unlike that of the other guards.
 */
export const isStreamingDeltaEvent = (event: UiEvent): event is StreamingDeltaEvent =>
  event.kind === "StreamingDeltaEvent";
/**
 * This kind has no "Event" at its end, so it can't be derived from the name of the type.
 */
export const isCondensationEvent = (event: UiEvent): event is Stored<CondensationEvent> =>
  event.kind === "Condensation";
