import type { SettingsField } from "@velquin/agent-server-client";
import { coerceFieldValue, type FormValues, normalizeFieldValue } from "./field-values.ts";
import { isValidSettingsSchema, type MaybeSchema } from "./settings-fields.ts";

/** The key for the critic is kept for all profiles; the other two belong to conversations. */
export const PROFILE_BEHAVIOR_EXCLUDED_KEYS: ReadonlySet<string> = new Set([
  "verification.critic_api_key",
  "verification.confirmation_mode",
  "verification.security_analyzer",
]);

/** Of a section of the agent settings, what an agent profile decides for itself. */
export function getProfileBehaviorFields(schema: MaybeSchema, sectionKey: string): SettingsField[] {
  if (!isValidSettingsSchema(schema)) return [];
  const section = schema.sections.find(({ key }) => key === sectionKey);
  return section?.fields.filter(({ key }) => !PROFILE_BEHAVIOR_EXCLUDED_KEYS.has(key)) ?? [];
}

export const getProfileBehaviorFieldKeys = (schema: MaybeSchema, sectionKey: string): string[] =>
  getProfileBehaviorFields(schema, sectionKey).map(({ key }) => key);

const getMember = ({ key }: SettingsField, sectionKey: string) => key.slice(sectionKey.length + 1);

export function profileSectionToFormValues(
  schema: MaybeSchema,
  sectionKey: string,
  section: Record<string, unknown>,
): FormValues {
  return Object.fromEntries(
    getProfileBehaviorFields(schema, sectionKey).map((field) => [
      field.key,
      normalizeFieldValue(field, section[getMember(field, sectionKey)]),
    ]),
  );
}

/** Throws what the user got wrong. */
export function formValuesToProfileSection(
  schema: MaybeSchema,
  sectionKey: string,
  values: FormValues,
): Record<string, unknown> {
  return Object.fromEntries(
    getProfileBehaviorFields(schema, sectionKey).flatMap((field) => {
      const value = values[field.key];
      return value === undefined
        ? []
        : [[getMember(field, sectionKey), coerceFieldValue(field, value)]];
    }),
  );
}
