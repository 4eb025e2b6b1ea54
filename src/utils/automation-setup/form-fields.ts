import { isRecord } from "#/utils/data/is-record.ts";

const TEXT_FIELDS = [
  "name",
  "runAsUserId",
  "factoryId",
  "prompt",
  "repository",
  "pluginSource",
  "pluginRef",
  "pluginList",
  "pluginConfig",
  "customCode",
  "entrypoint",
  "setupScriptPath",
  "setupScript",
  "time",
  "scheduleDateTime",
  "timezone",
  "weekday",
  "customSchedule",
  "eventSource",
  "eventKey",
  "eventFilter",
  "model",
  "agentProfileId",
  "timeoutSeconds",
] as const;

const CHOICES = {
  kind: ["prompt", "plugin", "custom"],
  triggerKind: ["cron", "event"],
  frequency: ["once", "hourly", "daily", "weekdays", "weekly", "custom"],
  showTimeout: [true, false],
  visibility: ["organization", "private"],
} as const;
type Choices = { [Name in keyof typeof CHOICES]: (typeof CHOICES)[Name][number] };

export const FREQUENCY_OPTIONS = CHOICES.frequency;

export type AutomationKind = Choices["kind"];
export type AutomationFrequency = Choices["frequency"];
export type AutomationVisibility = Choices["visibility"];

/** What the form for an automation holds, each with a value. */
export type AutomationFormValues = Record<(typeof TEXT_FIELDS)[number], string> & Choices;
export type AutomationFormField = keyof AutomationFormValues;

/** What has been set of it. */
export type AutomationFormFields = Partial<AutomationFormValues>;

/** Leaves what the form has and understands, always in the same order. */
export function normalizeAutomationFormFields(value: unknown): AutomationFormFields {
  if (!isRecord(value)) return {};
  const texts = TEXT_FIELDS.filter((name) => typeof value[name] === "string");
  const choices = Object.entries(CHOICES)
    .filter(([name, options]) => (options as readonly unknown[]).includes(value[name]))
    .map(([name]) => name);
  return Object.fromEntries([...texts, ...choices].map((name) => [name, value[name]]));
}
