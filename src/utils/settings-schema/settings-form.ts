import type { SettingsField, SettingsSection } from "@velquin/agent-server-client";
import { lookupDotted, setDotted } from "./dotted-paths.ts";
import {
  coerceFieldValue,
  type FormValues,
  normalizeComparableValue,
  normalizeFieldValue,
} from "./field-values.ts";
import {
  getSchemaFields,
  isCriticalField,
  isFieldVisibleInView,
  isMinorField,
  isValidSettingsSchema,
  type MaybeSchema,
  type SettingsView,
} from "./settings-fields.ts";

/** The two blocks of settings that a server describes by a schema. */
export type SettingsSource = "agent_settings" | "conversation_settings";

type StoredSettings = Partial<
  Record<SettingsSource, object | null> & Record<`${SettingsSource}_schema`, MaybeSchema>
>;

/** The keys of changed fields. */
export type DirtyFields = Record<string, true>;

/** Fields that the form of a language model draws itself. */
export const SPECIALLY_RENDERED_KEYS: ReadonlySet<string> = new Set([
  "llm.model",
  "llm.api_key",
  "llm.base_url",
  "llm.auth_type",
  "llm.subscription_vendor",
]);

export function getSettingValue(
  settings: StoredSettings,
  key: string,
  source: SettingsSource = "agent_settings",
): unknown {
  return lookupDotted(settings[source], key) ?? null;
}

export const getAgentSettingValue = (settings: StoredSettings, key: string): unknown =>
  getSettingValue(settings, key);

export function buildInitialSettingsFormValues(
  settings: StoredSettings,
  schema?: MaybeSchema,
  source: SettingsSource = "agent_settings",
): FormValues {
  const fields = getSchemaFields(schema ?? settings[`${source}_schema`]);
  return Object.fromEntries(
    fields.map((field) => [
      field.key,
      normalizeFieldValue(field, getSettingValue(settings, field.key, source)),
    ]),
  );
}

/** The least detailed view that shows every field whose stored value isn't its default. */
export function inferInitialView(
  settings: StoredSettings,
  schema?: MaybeSchema,
  source: SettingsSource = "agent_settings",
): SettingsView {
  const changed = getSchemaFields(schema ?? settings[`${source}_schema`]).filter((field) => {
    if (isCriticalField(field)) return false;
    const stored = getSettingValue(settings, field.key, source) ?? field.default;
    return (
      normalizeComparableValue(field, stored) !== normalizeComparableValue(field, field.default)
    );
  });
  if (changed.some(isMinorField)) return "all";
  return changed.length > 0 ? "advanced" : "basic";
}

/** Whether the values that the field depends on are as it asks. */
export function isSettingsFieldVisible({ depends_on }: SettingsField, values: FormValues): boolean {
  return depends_on.every((condition) => {
    const [key = "", ...expected] = condition.split("=");
    return values[key] === (condition.includes("=") ? expected.join("=") : true);
  });
}

export function getVisibleSettingsSections(
  schema: MaybeSchema,
  values: FormValues,
  view: SettingsView,
  excludedKeys = SPECIALLY_RENDERED_KEYS,
): SettingsSection[] {
  if (!isValidSettingsSchema(schema)) return [];
  const isShown = (field: SettingsField) =>
    !excludedKeys.has(field.key) &&
    isFieldVisibleInView(field, view) &&
    isSettingsFieldVisible(field, values);
  return schema.sections
    .map((section) => ({ ...section, fields: section.fields.filter(isShown) }))
    .filter(({ fields }) => fields.length > 0);
}

/** What has changed, in the form in which the settings are stored. Throws what the user got wrong. */
export function buildSdkSettingsPayload(
  schema: MaybeSchema,
  values: FormValues,
  dirty: DirtyFields,
): Record<string, unknown> {
  const payload = {};
  for (const field of getSchemaFields(schema)) {
    if (!dirty[field.key]) continue;
    setDotted(payload, field.key, coerceFieldValue(field, values[field.key] ?? ""));
  }
  return payload;
}

/** The same, and what the view hides goes back to its default. */
export function buildSdkSettingsPayloadForView(
  schema: MaybeSchema,
  values: FormValues,
  dirty: DirtyFields,
  view: SettingsView,
): Record<string, unknown> {
  const payload = buildSdkSettingsPayload(schema, values, dirty);
  for (const field of getSchemaFields(schema)) {
    if (!isFieldVisibleInView(field, view)) setDotted(payload, field.key, field.default ?? null);
  }
  return payload;
}
