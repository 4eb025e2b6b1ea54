/*
 * Turns a saved automation into the session with which the setup form edits it. The kind is worked
 * out first, then the trigger and the other values become form fields, mostly text. What the form
 * can't show travels beside it in the existing… fields. The session ends with a snapshot and a key
 * of the saved state, both taken from the finished form.
 */
import type { Automation } from "#/types/automation.ts";
import { parseCronSchedule } from "#/utils/automations/describe-schedule.ts";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { joinEventKeys } from "#/utils/automations/join-event-keys.ts";
import type { AutomationFormFields, AutomationKind } from "./form-fields.ts";
import type { AutomationFormSession, FieldMetadata } from "./form-session.ts";
import { buildFormKey, buildSetupFormValues } from "./form-values.ts";
import { HOURLY_CRON } from "./schedule-to-cron.ts";

function getAutomationKind({
  plugin_spec,
  plugins,
  prompt,
  entrypoint,
}: Automation): AutomationKind {
  // The order decides: a plugin_spec makes it custom even when plugins are listed too.
  if (plugin_spec) return "custom";
  if (plugins?.length) return "plugin";
  // An entrypoint counts only without a prompt. With neither, it is a prompt automation.
  return !prompt?.trim() && entrypoint ? "custom" : "prompt";
}

const toTwoDigits = (value: number) => String(value).padStart(2, "0");

/** The choices that make a schedule. What they can't say stays as it is written. */
export function cronToScheduleFormFields(
  schedule: string | null | undefined,
  timezone: string | null | undefined,
): AutomationFormFields {
  const text = schedule?.trim() ?? "";
  // Without one it runs in UTC. The zone with which a new form begins would move it.
  const base = { triggerKind: "cron", timezone: timezone?.trim() || "UTC" } as const;
  // Compared as exact text before parsing, and returned without a time.
  if (text === HOURLY_CRON) return { ...base, frequency: "hourly" };
  const parsed = parseCronSchedule(text);
  // Keeps the user's own expression, only trimmed.
  if (parsed.kind === "custom") return { ...base, frequency: "custom", customSchedule: text };
  // Hour 9, minute 5 and weekday 1 of a weekly schedule become "09:05" and "1". Other frequencies
  // get no weekday field at all.
  return {
    ...base,
    frequency: parsed.kind,
    time: `${toTwoDigits(parsed.hour)}:${toTwoDigits(parsed.minute)}`,
    ...(parsed.kind === "weekly" && { weekday: String(parsed.weekday) }),
  };
}

function toTriggerFields({ trigger, timezone }: Automation): AutomationFormFields {
  if (trigger.type !== "event") {
    // The trigger's own zone wins over that of the automation.
    return cronToScheduleFormFields(trigger.schedule, trigger.timezone || timezone);
  }
  return {
    triggerKind: "event",
    eventSource: trigger.source ?? "",
    eventKey: joinEventKeys(trigger.on) ?? "",
    eventFilter: trigger.filter ?? "",
  };
}

/** What an event trigger holds that the form doesn't show, and that must not get lost. */
function getExtraEventTriggerFields({ trigger }: Automation): Record<string, unknown> | undefined {
  if (trigger.type !== "event") return undefined;
  // Takes out the four that toTriggerFields handles or that are fixed, and keeps the rest by
  // exclusion, so a field added to the trigger later is carried along without a change here.
  const { type: _type, source: _source, on: _on, filter: _filter, ...others } = trigger;
  const present = Object.entries(others).filter(([, value]) => value != null);
  // Undefined rather than an empty object, so that there is something to carry only when a value
  // is present.
  return present.length > 0 ? Object.fromEntries(present) : undefined;
}

/**
 * A missing preset type becomes the text "undefined", which isn't in the list, so the answer is
 * false.
 */
const canUpdateRepositories = ({ preset_metadata }: Automation): boolean =>
  ["prompt", "plugin"].includes(String(preset_metadata?.preset_type));

/**
 * Marks when values came from the server. Calls that an agent made before must not be applied to them
 * again, and what has no mark was never set.
 */
export const stampFields = (form: AutomationFormFields, updatedAt: string): FieldMetadata =>
  Object.fromEntries(
    Object.keys(form).map((field) => [field, { updatedBy: "user", updatedAt, userDirty: false }]),
  );

/** The form with which an existing automation is changed. */
export function automationToSetupFormState(automation: Automation): AutomationFormSession {
  const { plugin_spec, repositories = [], visibility, plugins = [], timeout } = automation;
  const kind = getAutomationKind(automation);
  // Blank addresses are dropped, so they neither leave stray commas nor block the fallback to the
  // single repository below.
  const urls = repositories.map(({ url }) => url.trim()).filter(Boolean);
  // Absent optional values stay out instead of being empty, because stampFields marks every key it
  // finds as set. The timeout is compared with null, so a 0 would still be shown.
  const form: AutomationFormFields = {
    kind,
    name: automation.name,
    prompt: automation.prompt ?? "",
    repository: urls.join(", ") || (automation.repository ?? ""),
    model: automation.model ?? "",
    agentProfileId: automation.agent_profile_id ?? "",
    entrypoint: automation.entrypoint ?? "",
    setupScriptPath: automation.setup_script_path ?? "",
    ...(plugin_spec && { pluginConfig: JSON.stringify(plugin_spec.config ?? {}, null, 2) }),
    ...toTriggerFields(automation),
    ...(timeout != null && { showTimeout: true, timeoutSeconds: String(timeout) }),
  };
  const sources = plugins.filter((source) => source.trim() !== "");
  // An automation that was never updated counts from its creation.
  const savedAt = automation.updated_at || automation.created_at;
  // The repositories go in as the server sent them, while the form has only their joined
  // addresses; the snapshot holds both. Visibility is kept only for the two known values and not
  // for a service automation, a tarball path only for the custom kind.
  const session: AutomationFormSession = dropUndefined({
    prompt: automation.prompt ?? "",
    kind,
    editingAutomationId: automation.id,
    existingPluginSpec: isRecord(plugin_spec) ? plugin_spec : undefined,
    existingRepositories: repositories,
    canUpdateRepositories: canUpdateRepositories(automation),
    existingEventTrigger: getExtraEventTriggerFields(automation),
    existingVisibility:
      automation.run_as_kind !== "service" &&
      (visibility === "private" || visibility === "organization")
        ? visibility
        : undefined,
    existingCustomTarballPath:
      kind === "custom" ? (automation.tarball_path ?? undefined) : undefined,
    plugins: sources.length > 0 ? sources : undefined,
    form,
    fieldMetadata: stampFields(form, savedAt),
    savedAt,
    savedContent: JSON.stringify({ form, repositories }),
  });
  // Has to come last: the key is computed from the values that the finished session gives, so it
  // stands for the automation as saved.
  return { ...session, savedDraftRequestKey: buildFormKey(buildSetupFormValues(session)) };
}
