import { EMPTY_AUTOMATION_FORM_SESSION } from "#/constants/automation-form.ts";
import { getBrowserTimeZone } from "#/utils/browser/get-browser-time-zone.ts";
import {
  buildDefaultCustomScript,
  DEFAULT_ENTRYPOINT,
  DEFAULT_SETUP_SCRIPT,
  DEFAULT_SETUP_SCRIPT_PATH,
} from "./custom-script.ts";
import { DEFAULT_EVENT_KEY, DEFAULT_EVENT_SOURCE } from "./event-trigger.ts";
import type { AutomationFormValues } from "./form-fields.ts";
import type { AutomationFormSession } from "./form-session.ts";
import { resolvePluginList, serializePluginList } from "./plugin-list.ts";
import { DEFAULT_CRON_SCHEDULE, DEFAULT_SCHEDULE_TIME } from "./schedule-to-cron.ts";

const COMMAND = /^\s*create\s+(?:an?\s+)?automation\s+(?:(?:that|to)\s+)?/i;

/** A name of four words at most, for an automation that the user hasn't named. */
export function deriveAutomationName(prompt: string): string {
  const subject = prompt
    .replace(COMMAND, "")
    .replace(/[.!?].*$/, "")
    .trim();
  const words = (subject || prompt).split(/\s+/).filter(Boolean).slice(0, 4);
  const name = words.map((word) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase());
  return name.join(" ") || "New Automation";
}

/** A value for every field of the form. */
export function buildSetupFormValues(session: AutomationFormSession): AutomationFormValues {
  const { form = {}, plugins, factoryId = "", existingVisibility = "organization" } = session;
  const prompt = form.prompt ?? session.prompt;
  const rows = resolvePluginList(form, plugins);
  return {
    name: deriveAutomationName(prompt),
    runAsUserId: "",
    factoryId,
    visibility: existingVisibility,
    repository: "",
    pluginConfig: "{}",
    customCode: buildDefaultCustomScript(prompt),
    entrypoint: DEFAULT_ENTRYPOINT,
    setupScriptPath: DEFAULT_SETUP_SCRIPT_PATH,
    setupScript: DEFAULT_SETUP_SCRIPT,
    triggerKind: "cron",
    frequency: "daily",
    time: DEFAULT_SCHEDULE_TIME,
    weekday: "1",
    scheduleDateTime: "",
    timezone: getBrowserTimeZone(),
    customSchedule: DEFAULT_CRON_SCHEDULE,
    eventSource: DEFAULT_EVENT_SOURCE,
    eventKey: DEFAULT_EVENT_KEY,
    eventFilter: "",
    model: "",
    agentProfileId: "",
    showTimeout: false,
    timeoutSeconds: "600",
    ...form,
    prompt,
    kind: form.kind ?? session.kind,
    pluginSource: rows[0]?.source ?? "",
    pluginRef: rows[0]?.ref ?? "",
    pluginList: rows.length > 0 ? serializePluginList(rows) : "",
  };
}

/** Tells whether a form differs from what was saved of it. */
export const buildFormKey = (values: AutomationFormValues): string =>
  JSON.stringify(values, Object.keys(values).toSorted());

/** The key of a new form as nobody has touched it. */
export const buildUntouchedFormKey = ({ factoryId }: AutomationFormSession): string =>
  buildFormKey(buildSetupFormValues({ ...EMPTY_AUTOMATION_FORM_SESSION, factoryId }));
