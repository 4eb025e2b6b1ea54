/*
 * Builds the definition of the client tool with which an agent fills in the automation form beside
 * a conversation. The fixed part is a long instruction text and a JSON schema, both made once when
 * the module loads. The builder adds what depends on the moment: the browser's time zone and the
 * event sources found in the given capabilities. Nothing here applies an update to the form; the
 * result only declares the tool's name, its parameters and how to use it.
 */
import type { ClientToolDefinition } from "@velquin/agent-server-client";
import { AUTOMATION_FORM_UPDATE_TOOL_NAME } from "#/constants/automation-form.ts";
import type { AutomationCapabilities } from "#/types/automation-capabilities.ts";
import { describeEventSources } from "#/utils/automations/automation-event-sources.ts";
import { getBrowserTimeZone } from "#/utils/browser/get-browser-time-zone.ts";

/**
 * This is the instruction that goes out with the tool, so its wording steers behaviour and is more
 * than documentation. The field names in it have to match the keys of FIELDS, and the values it
 * quotes have to match the enums there. The backslash after the opening backtick keeps a line
 * break out of the start of the text.
 */
const DESCRIPTION = `\
Update the automation setup form that is open beside this conversation. Use it to propose the automation that the user asks for, and to fill, revise or complete its configuration. The user reviews the form, and saves or creates the automation from it.

The user can keep editing while you talk. By default your updates fill fields that are empty or that the user has not edited by hand. Do not overwrite a field that the user edited, unless they explicitly asked you to replace its value; only then set overwrite_user_edits=true.

Useful fields:
* kind: "prompt", "plugin", or "custom".
* name: short automation name.
* prompt: natural-language instruction, for prompt and plugin automations.
* repository: optional repository that the run clones, for prompt and plugin automations: its URL on any of this instance's git providers (GitHub, GitLab, Bitbucket Cloud or Data Center, Azure DevOps), or owner/repo for GitHub.
* pluginSource and pluginRef: source and optional ref of the first plugin. The form can hold more than one plugin; these fields change only the first.
* pluginConfig: the complete configuration JSON object, encoded as a string, of an existing executable plugin. Keep the keys that the user did not ask to change. Its source and runtime fields are fixed in this editor. When you add a repository, also update eventFilter if it has a repository allow-list of its own.
* customCode, entrypoint, setupScriptPath, setupScript: the fields of a custom Python bundle.
* triggerKind: "cron" or "event".
* frequency: "once", "hourly", "daily", "weekdays", "weekly", or "custom", for cron triggers.
* time, scheduleDateTime, timezone, weekday, customSchedule: cron scheduling fields. scheduleDateTime is a local "YYYY-MM-DDTHH:MM" value, used when the frequency is "once". weekday is "0" (Sunday) through "6" (Saturday), and applies when the frequency is "weekly".
* eventSource, eventKey, eventFilter: event trigger fields. eventSource is one of the deployment's sources listed below. eventKey is a comma-separated string of one or more keys of that source: any selected key can match, * matches every delivered key, and patterns such as "pr:*" match a family. eventFilter is an optional JMESPath expression over the webhook payload that must be true for a run to start; it applies to every selected key. Leave it alone unless the user asks to change it.
* model: LLM profile name of this automation. Empty uses the active profile. It does not change the conversation's composer.
* agentProfileId: agent profile id of this automation. Empty uses the active agent profile. It does not change the conversation.
* showTimeout and timeoutSeconds: optional timeout controls.

Call this with only the fields you are changing. Then tell the user briefly which fields you filled, and ask them to review anything uncertain.`;

/**
 * A function and not a constant, so that the time zone is read each time a tool is built instead
 * of once at loading.
 */
const describeTimeZone = () =>
  `The user's time zone is ${getBrowserTimeZone()}. A new form begins with it. Times that the user names are in it unless they say otherwise, so when the form of an existing automation has another one, change timezone together with the time.`;

/**
 * Spreading undefined adds nothing, so text() gives just the type, while text("Cron expression.")
 * gives the type and that description.
 */
const text = (description?: string) => ({ type: "string", ...(description && { description }) });
/**
 * oneOf(["cron", "event"]) gives a string schema whose enum holds these two values.
 */
const oneOf = (values: string[], description?: string) => ({ ...text(description), enum: values });

/**
 * Values are strings even where they read as numbers or objects: weekday is "0" to "6",
 * timeoutSeconds is text, and pluginConfig is JSON encoded in a string. The one exception is
 * showTimeout, a boolean. A new field has to be added here too, because the schema around it
 * admits no other keys.
 */
const FIELDS = {
  kind: oneOf(["prompt", "plugin", "custom"]),
  name: text(),
  prompt: text(),
  repository: text(),
  pluginSource: text(),
  pluginRef: text(),
  pluginConfig: text(
    "Complete plugin configuration as a JSON object string. Only for an existing executable plugin.",
  ),
  customCode: text(),
  entrypoint: text(),
  setupScriptPath: text(),
  setupScript: text(),
  triggerKind: oneOf(["cron", "event"]),
  frequency: oneOf(["once", "hourly", "daily", "weekdays", "weekly", "custom"]),
  time: text("24-hour HH:MM time."),
  scheduleDateTime: text("Local date and time, YYYY-MM-DDTHH:MM, for a one-time schedule."),
  timezone: text("IANA name, such as Europe/Berlin."),
  weekday: oneOf(
    ["0", "1", "2", "3", "4", "5", "6"],
    "Day of week for a weekly schedule. 0 is Sunday and 6 is Saturday.",
  ),
  customSchedule: text("Cron expression."),
  eventSource: text(),
  eventKey: text(),
  eventFilter: text(),
  model: text(
    "LLM profile name for this automation. Empty uses the active profile and does not change the conversation.",
  ),
  agentProfileId: text(
    "Agent profile id for this automation. Empty uses the active agent profile and does not change the conversation.",
  ),
  showTimeout: { type: "boolean" },
  timeoutSeconds: text(),
};

/**
 * Only the fields object is required, and none of the keys inside it, so a call can carry just
 * what changes, such as a name alone. Leaving overwrite_user_edits out is valid too.
 */
const PARAMETERS = {
  type: "object",
  additionalProperties: false,
  properties: {
    fields: {
      type: "object",
      additionalProperties: false,
      description: "Automation form field values to patch in the visible UI.",
      properties: FIELDS,
    },
    overwrite_user_edits: {
      type: "boolean",
      description:
        "Set true only when the user explicitly asks you to replace values they edited manually.",
    },
  },
  required: ["fields"],
};

/** The tool as a conversation declares it, with what holds in the moment in which that starts. */
export function buildAutomationFormUpdateClientTool(
  capabilities: AutomationCapabilities | null | undefined,
): ClientToolDefinition {
  // The order of the three parts matters: the instruction speaks of the event sources "listed
  // below", so their description has to follow it. Blank lines keep the parts apart. The hints
  // describe the tool to its user and enforce nothing; readOnlyHint is false because a call
  // changes the form.
  return {
    name: AUTOMATION_FORM_UPDATE_TOOL_NAME,
    description: `${DESCRIPTION}\n\n${describeTimeZone()}\n\n${describeEventSources(capabilities)}`,
    parameters: PARAMETERS,
    annotations: {
      readOnlyHint: false,
      destructiveHint: false,
      idempotentHint: false,
      openWorldHint: false,
    },
  };
}
