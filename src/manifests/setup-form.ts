/*
 * Works out which questions a setup form asks, what they start with, what can be picked and which
 * answers are refused. The chosen kinds of trigger and action select groups of fields from a setup
 * block, and getSetupFields merges these by name, where a later group replaces an equal name of an
 * earlier one. Defaults, overrides and validation all walk that merged set, so a caller has to
 * hand the same two kinds to each of them. Overrides are built from the capabilities first and
 * then passed to validation, which checks answers against them.
 */
import type { AutomationCapabilities } from "#/types/automation-capabilities.ts";
import { getBrowserTimeZone } from "#/utils/browser/get-browser-time-zone.ts";
import type {
  SetupActionKind,
  SetupBlock,
  SetupField,
  SetupFieldOption,
  SetupFields,
  SetupManifestEntry,
  SetupTriggerKind,
} from "./setup-manifest.ts";

/** A text, several, or a file that the user has chosen. */
export type SetupFormValue = string | number | boolean | string[] | File | null | undefined;
/**
 * Keyed by the names of the fields. A name without an answer reads as undefined, which counts as
 * empty.
 */
export type SetupFormValues = Readonly<Record<string, SetupFormValue>>;

/**
 * The length or value is the limit that was broken, not what the user entered, so that a message
 * can name it.
 */
export type SetupFieldError =
  | { code: "required" | "invalidOption" | "unsafeExpressionLiteral" }
  | { code: "minLength" | "maxLength"; length: number }
  | { code: "min" | "max"; value: number };

/** What the deployment offers in place of a field's own options. */
export type SetupFieldOverrides = Readonly<Record<string, { options: SetupFieldOption[] }>>;

type MaybeTriggerKind = SetupTriggerKind | null | undefined;
export type MaybeActionKind = SetupActionKind | "bundle" | null | undefined;

/**
 * An absent record gives an empty list. A key counts even if its value is undefined.
 */
const keysOf = <Key extends string>(record: Partial<Record<Key, unknown>> | undefined) =>
  Object.keys(record ?? {}) as Key[];

export const getSetupTriggerKinds = ({ form }: SetupBlock): SetupTriggerKind[] =>
  keysOf(form.triggers);

export const actionKinds = ({ actions }: SetupBlock): SetupActionKind[] => keysOf(actions);

export const isBundleEntry = ({ setup }: SetupManifestEntry): boolean =>
  setup.mode === "direct" && setup.bundle !== undefined;

/** The way in which the automation is made. */
export function selectedActionKind(
  entry: SetupManifestEntry | null,
  selectedAction?: MaybeActionKind,
): SetupActionKind | "bundle" {
  if (!entry) return "prompt";
  // This comes before the look at the actions, so a bundle entry stays a bundle whatever was
  // selected.
  if (isBundleEntry(entry)) return "bundle";
  const kinds = actionKinds(entry.setup);
  const selected = kinds.find((kind) => kind === selectedAction);
  // A single declared kind wins even over a different selection. With several and no match the
  // answer is "prompt", declared or not: plugin and upload with nothing selected give "prompt".
  return selected ?? (kinds.length === 1 ? kinds[0] : null) ?? "prompt";
}

/** Whether it runs a script, whose archive has to be uploaded first. */
export const isTarballAction = (
  entry: SetupManifestEntry,
  selectedAction?: MaybeActionKind,
): boolean => ["upload", "bundle"].includes(selectedActionKind(entry, selectedAction));

/** The chosen one; the only one where there is no choice. */
function pickGroup<Kind extends string, Group>(
  groups: Partial<Record<Kind, Group>> | undefined,
  kind: string | null | undefined,
): Group | undefined {
  const kinds = keysOf(groups);
  // Looking the kind up among the known ones lets any text be passed in. With cron and event, null
  // picks nothing; with cron alone, even "event" picks cron.
  const picked = kinds.find((known) => known === kind) ?? (kinds.length === 1 ? kinds[0] : null);
  return picked ? groups?.[picked] : undefined;
}

/**
 * Empty while there are several kinds and none is chosen, so the form then asks nothing about the
 * trigger.
 */
export const getTriggerFields = (setup: SetupBlock, kind?: MaybeTriggerKind): SetupFields =>
  pickGroup(setup.form.triggers, kind) ?? {};

/** What the form asks: when it runs, then what all ways of making it need, then what this one needs. */
export const getSetupFields = (
  setup: SetupBlock,
  triggerKind?: MaybeTriggerKind,
  actionKind?: MaybeActionKind,
): SetupFields => ({
  ...getTriggerFields(setup, triggerKind),
  ...setup.form.args,
  ...pickGroup<SetupActionKind, { args: SetupFields }>(setup.actions, actionKind)?.args,
});

function getDefault({ type, multiple, default: own }: SetupField): SetupFormValue {
  // A field for several values starts as an empty list, and its own default is not looked at.
  if (multiple) return [];
  // A default of false or 0 is kept; null counts as no default.
  return own ?? (type === "timezone" ? getBrowserTimeZone() : "");
}

export const getSetupFormDefaults = (
  setup: SetupBlock,
  triggerKind?: MaybeTriggerKind,
  actionKind?: MaybeActionKind,
): SetupFormValues =>
  Object.fromEntries(
    Object.entries(getSetupFields(setup, triggerKind, actionKind)).map(([name, field]) => [
      name,
      getDefault(field),
    ]),
  );

export function buildSetupFieldOverrides(
  setup: SetupBlock,
  capabilities: AutomationCapabilities | null | undefined,
  triggerKind?: MaybeTriggerKind,
  actionKind?: MaybeActionKind,
): SetupFieldOverrides {
  // Keyed by the type of a field, whereas the result is keyed by its name: two fields of type
  // "timezone" get the same choices.
  const offered: Partial<Record<string, string[]>> = {
    timezone: capabilities?.triggers.cron?.timezones,
    "event-source": capabilities?.eventSources,
    "event-type": capabilities?.eventTypes,
  };
  return Object.fromEntries(
    Object.entries(getSetupFields(setup, triggerKind, actionKind)).flatMap(([name, { type }]) => {
      // Where the deployment names no values, the field gets no override and keeps its own
      // options.
      const values = offered[type];
      return values?.length
        ? [[name, { options: values.map((value) => ({ value, label: value })) }]]
        : [];
    }),
  );
}

/**
 * An override replaces the field's options as a whole. An empty result means that checkItem
 * accepts any text.
 */
export const getSetupFieldOptions = (
  name: string,
  field: SetupField,
  overrides: SetupFieldOverrides,
): SetupFieldOption[] => overrides[name]?.options ?? field.options ?? [];

/** A browser's file has a name. What plays one in tests has no class of its own. */
const isFile = (value: SetupFormValue): value is File =>
  typeof value === "object" && value !== null && !Array.isArray(value);

/**
 * Blank texts are dropped, so ["a", " "] becomes ["a"] and a lone space counts as no answer. What
 * remains is not trimmed yet.
 */
export function toFormValueList(value: SetupFormValue): string[] {
  const texts = Array.isArray(value) ? value : [toFormValueString(value)];
  return texts.filter((text) => text.trim() !== "");
}

/**
 * A list gives an empty text here, since toFormValueList handles lists itself. False and 0 become
 * "false" and "0", so they count as answers.
 */
export function toFormValueString(value: SetupFormValue): string {
  if (value == null || Array.isArray(value)) return "";
  return isFile(value) ? value.name : String(value);
}

/** A quote would end the text in which the value stands. */
const UNSAFE_LITERAL_PATTERN = /["'\\]/;

function checkItem(
  item: string,
  { type, constraints = {} }: SetupField,
  options: SetupFieldOption[],
): SetupFieldError | null {
  const { minLength, maxLength, min, max, format } = constraints;
  // The caller has trimmed the item, so spaces around it don't help to reach the minimum.
  if (minLength !== undefined && item.length < minLength) {
    return { code: "minLength", length: minLength };
  }
  if (maxLength !== undefined && item.length > maxLength) {
    return { code: "maxLength", length: maxLength };
  }
  if (type === "number") {
    // Blank items are gone by now, which matters because Number would turn an empty text into 0.
    const number = Number(item);
    if (Number.isNaN(number)) return { code: "invalidOption" };
    // Both limits are inclusive: with min 1, "1" passes and "0" is refused.
    if (min !== undefined && number < min) return { code: "min", value: min };
    if (max !== undefined && number > max) return { code: "max", value: max };
  }
  if (format === "safeExpressionLiteral" && UNSAFE_LITERAL_PATTERN.test(item)) {
    return { code: "unsafeExpressionLiteral" };
  }
  if (options.length > 0 && !options.some(({ value }) => value === item)) {
    return { code: "invalidOption" };
  }
  return null;
}

/** The first thing that is wrong with each field; empty when the form can be sent. */
export function validateSetupForm(
  setup: SetupBlock,
  values: SetupFormValues,
  overrides: SetupFieldOverrides,
  triggerKind?: MaybeTriggerKind,
  actionKind?: MaybeActionKind,
): Record<string, SetupFieldError> {
  const errors: Record<string, SetupFieldError> = {};
  // Answers that belong to another kind of trigger or action are not looked at, as their fields
  // are not in the merged set.
  for (const [name, field] of Object.entries(getSetupFields(setup, triggerKind, actionKind))) {
    // An agent profile brings its own model.
    if (field.type === "llm-profile" && values.agent_profile_id) continue;
    const items = toFormValueList(values[name]);
    const options = getSetupFieldOptions(name, field, overrides);
    // A missing optional answer gives false, which is not recorded. Of several items, the first
    // faulty one decides the error.
    const error =
      items.length === 0
        ? field.required && ({ code: "required" } as const)
        : items.map((item) => checkItem(item.trim(), field, options)).find(Boolean);
    if (error) errors[name] = error;
  }
  return errors;
}
