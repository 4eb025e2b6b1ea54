import type { Settings } from "#/api/settings/settings.ts";
import {
  LLM_AUTH_TYPE_API_KEY,
  OPENAI_SUBSCRIPTION_VENDOR,
} from "#/utils/profiles/llm-auth-type.ts";
import { LLM_PROVIDER_CONNECTION_KEY } from "#/utils/profiles/llm-profile-form.ts";
import type { FormValues } from "#/utils/settings-schema/field-values.ts";
import {
  LLM_AUTH_TYPE_KEY,
  LLM_SUBSCRIPTION_VENDOR_KEY,
} from "#/utils/settings-schema/llm-subscription-fields.ts";
import { getSchemaFields, type MaybeSchema } from "#/utils/settings-schema/settings-fields.ts";
import {
  buildSdkSettingsPayload,
  type DirtyFields,
  getAgentSettingValue,
} from "#/utils/settings-schema/settings-form.ts";

/** What holds for one model alone, and would be wrong for the next. */
const OF_ONE_MODEL = {
  "llm.max_input_tokens": "",
  "llm.max_output_tokens": "",
  "llm.input_cost_per_token": "",
  "llm.output_cost_per_token": "",
  "llm.disable_vision": false,
};

/** With these the form of a new profile begins. All else it takes from the settings. */
export function getNewLlmProfileValues(schema: MaybeSchema, defaultModel: string): FormValues {
  const secrets = getSchemaFields(schema).filter(({ secret }) => secret);
  return {
    ...Object.fromEntries(secrets.map(({ key }) => [key, ""])),
    ...OF_ONE_MODEL,
    "llm.api_key": "",
    "llm.base_url": "",
    [LLM_PROVIDER_CONNECTION_KEY]: "",
    "llm.model": defaultModel,
    [LLM_AUTH_TYPE_KEY]: LLM_AUTH_TYPE_API_KEY,
    [LLM_SUBSCRIPTION_VENDOR_KEY]: OPENAI_SUBSCRIPTION_VENDOR,
  };
}

/** All that the form of a new profile shows, but for secrets: of those only what was typed is sent. */
export function buildNewLlmProfileFields(
  schema: MaybeSchema,
  settings: Settings,
  values: FormValues,
): Record<string, unknown> {
  const shown = getSchemaFields(schema).filter((field) => {
    // Its switch can't show that the server is to decide.
    const isUndecided =
      field.value_type === "boolean" &&
      field.default === null &&
      getAgentSettingValue(settings, field.key) === null;
    return field.key in values && !field.secret && !isUndecided;
  });
  const included: DirtyFields = Object.fromEntries(shown.map(({ key }) => [key, true]));
  return buildSdkSettingsPayload(schema, values, included);
}
