import type { SettingsField, SettingsSchema } from "@velquin/agent-server-client";
import { isRecord } from "#/utils/data/is-record.ts";

/** Everything that a schema tells comes from a server, and may be missing or something else. */
export type MaybeSchema = SettingsSchema | null | undefined;

/** How much of the settings a form shows. */
export type SettingsView = "basic" | "advanced" | "all";

const VIEW_PROMINENCES: Record<SettingsView, SettingsField["prominence"][]> = {
  basic: ["critical"],
  advanced: ["critical", "major"],
  all: ["critical", "major", "minor"],
};

type FieldConstraints = { min?: number; max?: number; step?: number };

const FIELD_METADATA = new Map<string, FieldConstraints>([
  // With none, no conversation would start.
  ["max_iterations", { min: 1, step: 1 }],
  // A budget of 0 would be taken for no limit at all.
  ["max_budget_per_run", { min: 0.01, step: 0.01 }],
  ["tool_concurrency_limit", { min: 1, step: 1 }],
  ["container_cpus", { min: 0.01, step: 0.01 }],
  ["llm.top_p", { min: 0, max: 1, step: 0.01 }],
  ["llm.temperature", { min: 0, max: 2, step: 0.1 }],
  ["llm.max_input_tokens", { min: 1, step: 1 }],
  ["llm.max_output_tokens", { min: 1, step: 1 }],
  ["llm.timeout", { min: 1, max: 86_400, step: 1 }],
  ["llm.num_retries", { min: 0, step: 1 }],
  // The price of a million tokens is entered here too easily.
  ["llm.input_cost_per_token", { min: 0, max: 0.01, step: 0.000_000_1 }],
  ["llm.output_cost_per_token", { min: 0, max: 0.01, step: 0.000_000_1 }],
]);

export const getSettingsFieldConstraints = (key: string): FieldConstraints | undefined =>
  FIELD_METADATA.get(key);

export function isValidSettingsSchema(schema: unknown): schema is SettingsSchema {
  return isRecord(schema) && Array.isArray(schema.sections);
}

export function getSchemaFields(schema: MaybeSchema): SettingsField[] {
  return isValidSettingsSchema(schema) ? schema.sections.flatMap(({ fields }) => fields) : [];
}

export const isChoiceField = ({ choices }: SettingsField): boolean => choices.length > 0;
export const isCriticalField = ({ prominence }: SettingsField) => prominence === "critical";
export const isMinorField = ({ prominence }: SettingsField) => prominence === "minor";

export const hasCriticalSettings = (schema: MaybeSchema) =>
  getSchemaFields(schema).some(isCriticalField);
export const hasAdvancedSettings = (schema: MaybeSchema) =>
  getSchemaFields(schema).some(({ prominence }) => prominence === "major");
export const hasMinorSettings = (schema: MaybeSchema) => getSchemaFields(schema).some(isMinorField);

export function isFieldVisibleInView({ prominence }: SettingsField, view: SettingsView): boolean {
  return VIEW_PROMINENCES[view].includes(prominence);
}
