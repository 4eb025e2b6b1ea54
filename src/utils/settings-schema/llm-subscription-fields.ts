/*
 * Defines the two fields that choose how a language model is paid for and adds those that a
 * server's schema lacks. Fields the server already describes are kept as they are, so its own
 * labels and defaults win.
 */
import type { SettingsField, SettingsSchema } from "@velquin/agent-server-client";
import { isValidSettingsSchema, type MaybeSchema } from "./settings-fields.ts";

export const LLM_AUTH_TYPE_KEY = "llm.auth_type";
export const LLM_SUBSCRIPTION_VENDOR_KEY = "llm.subscription_vendor";

const CHOICE_FIELD = {
  section: "llm",
  section_label: "LLM",
  value_type: "string",
  depends_on: [],
  prominence: "critical",
  secret: false,
  required: true,
} satisfies Partial<SettingsField>;

/** Every agent server takes these, but not every one tells of them. */
export const LLM_SUBSCRIPTION_SCHEMA_FIELDS: SettingsField[] = [
  {
    ...CHOICE_FIELD,
    key: LLM_AUTH_TYPE_KEY,
    label: "Authentication",
    description: "Choose whether this profile uses API credentials or a ChatGPT subscription.",
    default: "api_key",
    choices: [
      { label: "API key", value: "api_key" },
      { label: "ChatGPT subscription", value: "subscription" },
    ],
  },
  {
    ...CHOICE_FIELD,
    key: LLM_SUBSCRIPTION_VENDOR_KEY,
    label: "Subscription provider",
    description: "Provider used for subscription-backed LLM access.",
    default: "openai",
    choices: [{ label: "OpenAI", value: "openai" }],
  },
];

/** The same object when nothing is missing. */
export function withLlmSubscriptionSchemaFields<Schema extends MaybeSchema>(
  schema: Schema,
): Schema | SettingsSchema {
  if (!isValidSettingsSchema(schema)) return schema;
  const section = schema.sections.find(({ key }) => key === "llm");
  // Matching is by key alone. If the section has only "llm.auth_type", just
  // "llm.subscription_vendor" is left here.
  const missing = LLM_SUBSCRIPTION_SCHEMA_FIELDS.filter(
    ({ key }) => !section?.fields.some((field) => field.key === key),
  );
  // Without an "llm" section nothing is added, even though both fields then count as missing.
  if (!section || missing.length === 0) return schema;
  // Section and field list are copied, so the schema passed in stays unchanged; added fields come
  // after the server's own.
  const completed = { ...section, fields: [...section.fields, ...missing] };
  return {
    ...schema,
    sections: schema.sections.map((other) => (other === section ? completed : other)),
  };
}
