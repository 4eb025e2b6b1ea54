/*
 * Chooses the title of a step in the chat, as plain text or as a translation key with values.
 * Actions and observations first try a title of their own, from the vision tool or the model's
 * summary, then one by project step, then one by kind. An observation borrows the title of the
 * action it answers, so that a step keeps its name when its result arrives. ACP calls take a
 * separate path, with a key by tool kind and the agent's title without its leading verb.
 */
import type { AcpToolCallEvent, ActionEvent, ObservationEvent } from "@velquin/agent-server-client";
import { AUTOMATION_FORM_UPDATE_TOOL_NAME } from "#/constants/automation-form.ts";
import { LAUNCH_CHILD_CONVERSATION_TOOL_NAME } from "#/constants/child-conversation.ts";
import { REQUEST_SECRET_TOOL_NAME } from "#/constants/secret-request.ts";
import { TAVREL_UI_CLIENT_TOOL_NAME } from "#/constants/tavrel-ui.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { getToolFamily } from "#/utils/conversations/tool-families.ts";
import { cutText, readText } from "#/utils/conversations/tool-record.ts";
import { describeProjectStep, type LabelledStep } from "./describe-project-step.ts";

/** Plain text, or a translated one whose `cmd` and `path` spans hold the values. */
export type TitleDescriptor =
  string | { key: string; values?: Record<string, string> } | LabelledStep;

/**
 * In characters, before cutText shortens the value: a command of 100 gives its first 80 and "...".
 */
const COMMAND_LENGTH = 80;
const PATTERN_LENGTH = 50;
/**
 * Compared with tool names rather than kinds, so a vision call is recognised whatever kind its
 * action has.
 */
const VISION_TOOL_NAME = "inspect_image_with_vision";
/** What the model's call looks like when it was taken for the summary. */
const SERIALIZED_CALL = /^[a-z][a-z0-9_]*\s*:\s*[[{]/i;

const cutValue = (value: unknown, length: number) => cutText(readText(value), length);

/** "FinishAction" gives "FINISH". */
const nameKind = (kind: string, suffix: "Action" | "Observation") =>
  kind.replace(suffix, "").toUpperCase();

/** Names the first of the models that has a name. */
function describeVision(...names: unknown[]): string {
  // Blank names are passed over: for " " and "m" the title says "m". The fixed wording stands in
  // when no name is left.
  const name = names.map((value) => readText(value).trim()).find(Boolean);
  return `Describing image with ${name ?? "auxiliary vision LLM"}`;
}

/** The title that an action has by itself, and shares with its observation. */
function getOwnTitle({ tool_name, action, summary }: ActionEvent): string | undefined {
  // Tested before the summary, so a vision call is titled by its model even when it has a summary.
  if (tool_name === VISION_TOOL_NAME) return describeVision(action.profile_name);
  // Line breaks and runs of blanks become single spaces, since a title is one line. A blank
  // summary, or one like `think: {"thought": 1}`, gives undefined and leaves the title to the
  // kind.
  const text = readText(summary).trim().replace(/\s+/g, " ");
  return text && !SERIALIZED_CALL.test(text) ? text : undefined;
}

/**
 * `??` is enough here because getOwnTitle returns either a text that is not empty or undefined.
 */
export function getActionTitleDescriptor(event: ActionEvent): TitleDescriptor {
  return getOwnTitle(event) ?? describeActionKind(event);
}

function describeActionKind({ action, tool_name }: ActionEvent): TitleDescriptor {
  // Must come before the switch: a SaveProjectFileAction has no case there and would end as
  // "SAVEPROJECTFILE".
  if (getToolFamily(action) === "project") return describeProjectStep(action);
  switch (action.kind) {
    case "ExecuteBashAction":
    case "TerminalAction": {
      const command = cutValue(action.command, COMMAND_LENGTH);
      return { key: I18nKey.ACTION_MESSAGE$RUN, values: { command } };
    }
    case "FileEditorAction":
    case "StrReplaceEditorAction": {
      const values = { path: readText(action.path) };
      if (action.command === "view") return { key: I18nKey.ACTION_MESSAGE$READ, values };
      if (action.command === "create") return { key: I18nKey.ACTION_MESSAGE$WRITE, values };
      // Whatever is neither `view` nor `create` counts as an edit, including a call without a
      // command.
      return { key: I18nKey.ACTION_MESSAGE$EDIT, values };
    }
    case "MCPToolAction":
      // The name comes from the event here, while the matching observation reads it from its own
      // record.
      return { key: I18nKey.ACTION_MESSAGE$CALL_TOOL_MCP, values: { mcp_tool_name: tool_name } };
    case "InvokeSkillAction":
      return { key: I18nKey.ACTION_MESSAGE$INVOKE_SKILL, values: { name: readText(action.name) } };
    case "TaskAction":
      return {
        key: I18nKey.ACTION_MESSAGE$TASK,
        values: { name: readText(action.subagent_type) },
      };
    case "ThinkAction":
      return { key: I18nKey.ACTION_MESSAGE$THINK };
    case "FinishAction":
      return { key: I18nKey.ACTION_MESSAGE$FINISH };
    case "TaskTrackerAction":
      return { key: I18nKey.ACTION_MESSAGE$TASK_TRACKING };
    case "GrepAction":
    case "GlobAction":
      return {
        key:
          action.kind === "GrepAction" ? I18nKey.ACTION_MESSAGE$GREP : I18nKey.ACTION_MESSAGE$GLOB,
        values: { pattern: cutValue(action.pattern, PATTERN_LENGTH) },
      };
    case "BrowserNavigateAction":
    case "BrowserClickAction":
    case "BrowserTypeAction":
    case "BrowserGetStateAction":
    case "BrowserGetContentAction":
    case "BrowserScrollAction":
    case "BrowserGoBackAction":
    case "BrowserListTabsAction":
    case "BrowserSwitchTabAction":
    case "BrowserCloseTabAction":
      return { key: I18nKey.ACTION_MESSAGE$BROWSE };
    case "TavrelUIAction":
    // The kind of a client tool's action is "ClientAction_" and the tool's name, so these cases
    // are built from the constants and follow them if a name changes.
    case `ClientAction_${TAVREL_UI_CLIENT_TOOL_NAME}`:
      return "TAVRELUI";
    case `ClientAction_${LAUNCH_CHILD_CONVERSATION_TOOL_NAME}`:
      return { key: I18nKey.ACTION_MESSAGE$LAUNCH_CHILD_CONVERSATION };
    case `ClientAction_${REQUEST_SECRET_TOOL_NAME}`:
      return {
        key: I18nKey.ACTION_MESSAGE$REQUEST_SECRET,
        values: { name: readText(action.name) },
      };
    case `ClientAction_${AUTOMATION_FORM_UPDATE_TOOL_NAME}`:
      return { key: I18nKey.AUTOMATION_SETUP$TITLE };
    default:
      // A kind without a case still gets a title, untranslated: "AskUserForConversationAction"
      // gives "ASKUSERFORCONVERSATION".
      return nameKind(action.kind, "Action");
  }
}

/**
 * `action` is the call that was answered and may be missing. The order matters: vision first, then
 * the action's own title, then the project step or the kind.
 */
export function getObservationTitleDescriptor(
  event: ObservationEvent,
  action?: ActionEvent,
): TitleDescriptor {
  const { observation } = event;
  // Either side is enough to tell: the observation's kind, the tool name of the call, or the tool
  // name within the observation.
  const isVision =
    observation.kind === "VisionInspectObservation" ||
    [action?.tool_name, readText(observation.tool_name).trim()].includes(VISION_TOOL_NAME);
  if (isVision) {
    // Ordered by preference: a profile name from the call, then one from the observation, and only
    // then the address, endpoint or model, which are cut because they can be long.
    return describeVision(
      action?.action.profile_name,
      observation.profile_name,
      cutValue(observation.base_url, COMMAND_LENGTH),
      cutValue(observation.endpoint, COMMAND_LENGTH),
      cutValue(observation.model, COMMAND_LENGTH),
    );
  }
  const ownTitle = action && getOwnTitle(action);
  if (ownTitle) return ownTitle;
  // The observation decides whether this is a project step, but the call describes it when there
  // is one.
  return getToolFamily(observation) === "project"
    ? describeProjectStep(action?.action ?? observation)
    : describeObservationKind(event);
}

/**
 * Mirrors describeActionKind with the keys for finished steps, and reads its values from the
 * observation alone.
 */
function describeObservationKind({ observation, tool_name }: ObservationEvent): TitleDescriptor {
  switch (observation.kind) {
    case "ExecuteBashObservation":
    case "TerminalObservation": {
      const command = cutValue(observation.command, COMMAND_LENGTH);
      return { key: I18nKey.OBSERVATION_MESSAGE$RUN, values: { command } };
    }
    case "FileEditorObservation":
    case "StrReplaceEditorObservation": {
      const values = { path: readText(observation.path) };
      if (observation.command === "view") return { key: I18nKey.OBSERVATION_MESSAGE$READ, values };
      // As with actions, any command other than `view` and `create` is titled as an edit.
      if (observation.command === "create") {
        return { key: I18nKey.OBSERVATION_MESSAGE$WRITE, values };
      }
      return { key: I18nKey.OBSERVATION_MESSAGE$EDIT, values };
    }
    case "MCPToolObservation":
      return {
        key: I18nKey.OBSERVATION_MESSAGE$MCP,
        values: { mcp_tool_name: readText(observation.tool_name) },
      };
    case "InvokeSkillObservation":
      return {
        key: I18nKey.OBSERVATION_MESSAGE$INVOKE_SKILL,
        values: { name: readText(observation.skill_name) },
      };
    case "TaskObservation":
      return {
        key: I18nKey.OBSERVATION_MESSAGE$TASK,
        // One that was cut short only has what its call said.
        values: { name: readText(observation.subagent) || readText(observation.subagent_type) },
      };
    case "TavrelUIObservation":
      return { key: I18nKey.OBSERVATION_MESSAGE$TAVREL_UI };
    case "ClientToolObservation": {
      // Client tools share this one kind, so the tool name on the event tells them apart. A tool
      // that is not in the map gives "CLIENTTOOL".
      const key = CLIENT_TOOL_RESULTS.get(tool_name);
      return key ? { key } : nameKind(observation.kind, "Observation");
    }
    case "SwitchLLMObservation":
    case "ClassifyAndSwitchLLMObservation": {
      // One kind names the profile switched to, the other the model. A failed switch to "large"
      // gives the failure key with the name "large".
      const { kind, profile_name, model, is_error } = observation;
      return {
        key: is_error ? I18nKey.MODEL$SWITCH_FAILED : I18nKey.MODEL$SWITCHED_TO_PROFILE,
        values: { name: readText(kind === "SwitchLLMObservation" ? profile_name : model) },
      };
    }
    case "BrowserObservation":
      return { key: I18nKey.OBSERVATION_MESSAGE$BROWSE };
    case "TaskTrackerObservation":
      // Any command but `plan` is titled as a view of the list.
      return {
        key:
          observation.command === "plan"
            ? I18nKey.OBSERVATION_MESSAGE$TASK_TRACKING_PLAN
            : I18nKey.OBSERVATION_MESSAGE$TASK_TRACKING_VIEW,
      };
    case "ThinkObservation":
      return { key: I18nKey.OBSERVATION_MESSAGE$THINK };
    case "GlobObservation":
    case "GrepObservation":
      return {
        key:
          observation.kind === "GlobObservation"
            ? I18nKey.OBSERVATION_MESSAGE$GLOB
            : I18nKey.OBSERVATION_MESSAGE$GREP,
        values: { pattern: cutValue(observation.pattern, PATTERN_LENGTH) },
      };
    default:
      return nameKind(observation.kind, "Observation");
  }
}

/**
 * May stand below the function that reads it, because the lookup happens when that function is
 * called and not while the module loads. A new client tool needs an entry here for its results and
 * a case in describeActionKind for its calls.
 */
const CLIENT_TOOL_RESULTS: ReadonlyMap<string, string> = new Map([
  [TAVREL_UI_CLIENT_TOOL_NAME, I18nKey.OBSERVATION_MESSAGE$TAVREL_UI],
  [LAUNCH_CHILD_CONVERSATION_TOOL_NAME, I18nKey.OBSERVATION_MESSAGE$LAUNCH_CHILD_CONVERSATION],
  [REQUEST_SECRET_TOOL_NAME, I18nKey.OBSERVATION_MESSAGE$REQUEST_SECRET],
  [AUTOMATION_FORM_UPDATE_TOOL_NAME, I18nKey.AUTOMATION_SETUP$TITLE],
]);

/** By the kind of tool: the title, and the verbs that agents begin theirs with. */
const ACP_TITLES: ReadonlyMap<string, { key: string; verbs: string[] }> = new Map([
  ["execute", { key: I18nKey.ACTION_MESSAGE$ACP_RUN, verbs: ["Bash", "Run"] }],
  ["edit", { key: I18nKey.ACTION_MESSAGE$ACP_EDIT, verbs: ["Edit", "Write"] }],
  ["read", { key: I18nKey.ACTION_MESSAGE$ACP_READ, verbs: ["Read"] }],
  ["fetch", { key: I18nKey.ACTION_MESSAGE$ACP_FETCH, verbs: ["Fetch", "WebFetch"] }],
]);

export function stripAcpTitleVerb({ title, tool_kind }: AcpToolCallEvent): string {
  const text = readText(title);
  const verbs = ACP_TITLES.get(tool_kind)?.verbs ?? [];
  // The verb must match in case and be followed by whitespace, so "Readme.md" stays whole, and so
  // does a title that is just "Read". "WebFetch example.com" does not start with "Fetch", so the
  // search goes on to "WebFetch" and leaves "example.com".
  const verb = verbs.find((word) => text.startsWith(word) && /\s/.test(text.charAt(word.length)));
  return verb ? text.slice(verb.length).trimStart() : text;
}

/**
 * A tool kind that is not in the table gets the general key and keeps its title as the agent wrote
 * it.
 */
export const getAcpTitleDescriptor = (event: AcpToolCallEvent): TitleDescriptor => ({
  key: ACP_TITLES.get(event.tool_kind)?.key ?? I18nKey.ACTION_MESSAGE$ACP_TOOL,
  values: { title: stripAcpTitleVerb(event) },
});
