/*
 * Settles model, key, address and authentication of the LLM part of a settings change, and leaves
 * the rest of the diff as it is. Key and address are first taken out of that part and come back
 * only where they belong. A subscription returns early without them. With an API key they go
 * along, unless the cloud backend has its own key for the model.
 */
import type { LlmConfig } from "@velquin/agent-server-client";
import type { SettingsSaveInput } from "#/api/settings/settings-service.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { ofType } from "#/utils/data/of-type.ts";
import { isVelquinProviderModel } from "#/utils/profiles/is-velquin-provider-model.ts";
import {
  LLM_AUTH_TYPE_API_KEY,
  LLM_AUTH_TYPE_SUBSCRIPTION,
  OPENAI_SUBSCRIPTION_VENDOR,
  resolveLlmAuthType,
} from "#/utils/profiles/llm-auth-type.ts";
import { isKeyFor } from "#/utils/profiles/llm-profile-form.ts";
import type { FormValues } from "#/utils/settings-schema/field-values.ts";
import { LLM_AUTH_TYPE_KEY } from "#/utils/settings-schema/llm-subscription-fields.ts";
import {
  getSchemaFields,
  type MaybeSchema,
  type SettingsView,
} from "#/utils/settings-schema/settings-fields.ts";
import type { DirtyFields } from "#/utils/settings-schema/settings-form.ts";

/**
 * Null and not undefined when there is no default: the caller takes undefined as an untouched
 * address and would fall back to the stored one.
 */
const getSchemaFieldDefaultValue = (schema: MaybeSchema, key: string): unknown =>
  getSchemaFields(schema).find((field) => field.key === key)?.default ?? null;

/** Completes what a save of the form would send to the settings. */
export function buildLlmSettingsPayload(
  payload: SettingsSaveInput,
  form: { values: FormValues; dirty: DirtyFields; view: SettingsView },
  backend: { schema: MaybeSchema; isCloud: boolean; stored: LlmConfig },
): SettingsSaveInput {
  const diff = payload.agent_settings_diff ?? {};
  const { api_key, base_url, ...llm } = isRecord(diff.llm) ? diff.llm : {};
  // The changes are spread last, so they win over what the form has put into the LLM part.
  const toPayload = (changes: Record<string, unknown>) => ({
    agent_settings_diff: { ...diff, llm: { ...llm, ...changes } },
  });
  // Asks the form and not the diff, which may hold no model. Blank text counts as none, so " "
  // throws.
  const model = String(form.values["llm.model"] ?? "").trim();
  if (!model) throw new Error(i18n.t(I18nKey.SETTINGS$MODEL_REQUIRED));

  if (resolveLlmAuthType(form.values[LLM_AUTH_TYPE_KEY]) === LLM_AUTH_TYPE_SUBSCRIPTION) {
    return toPayload({
      auth_type: LLM_AUTH_TYPE_SUBSCRIPTION,
      subscription_vendor: OPENAI_SUBSCRIPTION_VENDOR,
      model,
    });
  }

  // The basic view hides the address, which belongs to the model that was there before.
  const address =
    form.view === "basic" && "model" in llm
      ? getSchemaFieldDefaultValue(backend.schema, "llm.base_url")
      : base_url;
  // Describes where the next request would go. With "openai/a" stored, "openai/b" leaves the key
  // out and the stored one stays, while "anthropic/b" sends an empty key.
  const target = {
    model,
    base_url: ofType("string", address === undefined ? backend.stored.base_url : address),
  };
  // Without one, the backend would go on with the key that it has, and send it to the new provider.
  const key = api_key ?? (isKeyFor(backend.stored, target) ? undefined : "");
  // Such a save sends neither key nor address, even if both were typed. Elsewhere the same model
  // sends both.
  const hasKeyElsewhere = backend.isCloud && isVelquinProviderModel(model);
  // The authentication is sent only if the user has changed it. The vendor then becomes null, as
  // it belongs to a subscription.
  return toPayload({
    ...(form.dirty[LLM_AUTH_TYPE_KEY] && {
      auth_type: LLM_AUTH_TYPE_API_KEY,
      subscription_vendor: null,
    }),
    ...(!hasKeyElsewhere && dropUndefined({ api_key: key, base_url: address })),
  });
}
