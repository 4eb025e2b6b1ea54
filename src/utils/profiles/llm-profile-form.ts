import type { LlmConfig, SettingsField } from "@velquin/agent-server-client";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { ofType } from "#/utils/data/of-type.ts";
import { REDACTED_MCP_SECRET_VALUE } from "#/utils/extensions/mcp-config.ts";
import { lookupDotted } from "#/utils/settings-schema/dotted-paths.ts";
import {
  type FormValue,
  type FormValues,
  normalizeFieldValue,
} from "#/utils/settings-schema/field-values.ts";
import {
  LLM_AUTH_TYPE_KEY,
  LLM_SUBSCRIPTION_VENDOR_KEY,
} from "#/utils/settings-schema/llm-subscription-fields.ts";
import {
  isValidSettingsSchema,
  type MaybeSchema,
  type SettingsView,
} from "#/utils/settings-schema/settings-fields.ts";
import { extractModelAndProvider } from "./model-id.ts";
import { isProviderDefaultBaseUrl, normalizeBaseUrl } from "./provider-base-url.ts";
import { isVelquinProviderModel } from "./is-velquin-provider-model.ts";
import {
  isSubscriptionLlmConfig,
  LLM_AUTH_TYPE_API_KEY,
  LLM_AUTH_TYPE_SUBSCRIPTION,
  OPENAI_SUBSCRIPTION_VENDOR,
  resolveLlmAuthType,
} from "./llm-auth-type.ts";

/** No field of the settings: only profiles link to a connection. */
export const LLM_PROVIDER_CONNECTION_KEY = "llm.provider_connection_id";

const getLlmFields = (schema: MaybeSchema): SettingsField[] =>
  isValidSettingsSchema(schema)
    ? (schema.sections.find(({ key }) => key === "llm")?.fields ?? [])
    : [];

/**
 * What a field shows of a stored value. The ciphertext of a secret stays out of it: a key pasted into
 * the field would land behind it. The field of the API key says itself that there is one.
 */
function toFormValue(field: SettingsField, stored: unknown): FormValue {
  if (!field.secret) return normalizeFieldValue(field, stored);
  if (isRecord(stored)) return normalizeFieldValue(field, maskAll(stored));
  return isFilledText(stored) && field.key !== "llm.api_key" ? REDACTED_MCP_SECRET_VALUE : "";
}

const maskAll = (secrets: Record<string, unknown>) =>
  Object.fromEntries(Object.keys(secrets).map((name) => [name, REDACTED_MCP_SECRET_VALUE]));

/** What the form of a language model shows of a profile. */
export function profileConfigToFormValues(schema: MaybeSchema, config: LlmConfig): FormValues {
  const fields = getLlmFields(schema);
  const values =
    fields.length > 0
      ? fields.map((field) => [
          field.key,
          toFormValue(field, lookupDotted({ llm: config }, field.key)),
        ])
      : [
          ["llm.model", config.model ?? ""],
          ["llm.api_key", ""],
          ["llm.base_url", config.base_url ?? ""],
          [LLM_AUTH_TYPE_KEY, resolveLlmAuthType(config.auth_type)],
          [LLM_SUBSCRIPTION_VENDOR_KEY, config.subscription_vendor ?? OPENAI_SUBSCRIPTION_VENDOR],
        ];
  return {
    ...Object.fromEntries(values),
    [LLM_PROVIDER_CONNECTION_KEY]: ofType("string", config.provider_connection_id) ?? "",
  };
}

type Target = Pick<LlmConfig, "auth_type" | "base_url"> & { model: string };

function getTarget({ model, base_url, auth_type }: Target): string {
  if (isSubscriptionLlmConfig({ auth_type })) return LLM_AUTH_TYPE_SUBSCRIPTION;
  const isOwnAddress = isFilledText(base_url) && !isProviderDefaultBaseUrl(model, base_url);
  return isOwnAddress ? normalizeBaseUrl(base_url) : extractModelAndProvider(model).provider;
}

/**
 * Whether a key that was entered for one model may serve another one: never where that would hand it
 * to a provider whom nobody has given it. An address in the form was seen by the user.
 */
export const isKeyFor = (stored: LlmConfig, next: Target): boolean =>
  isFilledText(next.base_url) ||
  getTarget({ ...stored, model: stored.model ?? "" }) === getTarget(next);

/** Whether a cloud has the key for it elsewhere. One of the profile's own is from a time before that. */
export const usesOtherKey = (config: LlmConfig): boolean =>
  isSubscriptionLlmConfig(config) ||
  isFilledText(config.provider_connection_id) ||
  isVelquinProviderModel(config.model);

/** Whether a save of the form goes on with the key that is stored, when no other one is typed. */
export function keepsStoredKey(stored: LlmConfig, values: FormValues, view: SettingsView): boolean {
  const model = String(values["llm.model"] ?? "").trim();
  const address = ofType("string", values["llm.base_url"]);
  const isHidden = view === "basic" && model !== stored.model;
  return isKeyFor(stored, { model, base_url: isHidden ? null : address });
}

/** The secrets of a record that the form has shown masked. */
function unmask(shown: unknown, stored: unknown): unknown {
  if (!isRecord(shown)) return shown;
  const known = isRecord(stored) ? stored : {};
  const secrets = Object.entries(shown).map(([name, value]) => [
    name,
    value === REDACTED_MCP_SECRET_VALUE ? known[name] : value,
  ]);
  return Object.fromEntries(secrets);
}

type LlmProfileForm = {
  /** What is stored; empty for a new profile. */
  baseConfig: LlmConfig;
  /** The changed fields. */
  dirtyLlm: Record<string, unknown>;
  values: FormValues;
  view: SettingsView;
  supportsConnections: boolean;
  isCloud: boolean;
};

/** The whole configuration that saves the form, and the connection that it takes its key from. */
export function buildProfileLlmConfig(form: LlmProfileForm): {
  llmConfig: LlmConfig;
  /** Empty for none. */
  connectionId: string;
} {
  const { baseConfig, dirtyLlm, values, view, supportsConnections, isCloud } = form;
  const { api_key, base_url, extra_headers, ...edited }: LlmConfig = {
    ...baseConfig,
    ...dirtyLlm,
    stream: true,
  };
  const model = [edited.model, values["llm.model"]].find(isFilledText)?.trim() ?? "";
  const isSubscription = isSubscriptionLlmConfig(edited);

  // The basic view hides the address, which belongs to the model that was there before.
  const isNewModel = view === "basic" && "model" in dirtyLlm && dirtyLlm.model !== baseConfig.model;
  const address = isSubscription || isNewModel ? undefined : base_url;
  const isSameTarget = isKeyFor(baseConfig, { ...edited, model, base_url: address });
  const stored = isSameTarget ? baseConfig : {};
  const common: LlmConfig = {
    ...edited,
    model,
    // They may carry a key, too.
    extra_headers:
      "extra_headers" in dirtyLlm
        ? unmask(extra_headers, stored.extra_headers)
        : stored.extra_headers,
  };

  if (isSubscription) {
    const llmConfig: LlmConfig = {
      ...common,
      auth_type: LLM_AUTH_TYPE_SUBSCRIPTION,
      subscription_vendor: OPENAI_SUBSCRIPTION_VENDOR,
      provider_connection_id: null,
    };
    return { llmConfig, connectionId: "" };
  }

  const chosenId = ofType("string", values[LLM_PROVIDER_CONNECTION_KEY])?.trim() ?? "";
  const connectionId = supportsConnections ? chosenId : "";
  const llmConfig: LlmConfig = {
    ...common,
    auth_type: LLM_AUTH_TYPE_API_KEY,
    subscription_vendor: null,
    ...(supportsConnections && { provider_connection_id: connectionId || null }),
  };
  const hasKeyElsewhere = connectionId !== "" || (isCloud && isVelquinProviderModel(model));
  if (hasKeyElsewhere) return { llmConfig, connectionId };

  if (address !== undefined) llmConfig.base_url = address;
  const typedKey = "api_key" in dirtyLlm ? ofType("string", api_key)?.trim() : null;
  const key = [typedKey, stored.api_key].find(isFilledText);
  if (key) llmConfig.api_key = key;
  // A cloud shows no key, and goes on with the one that it has when none comes.
  else if (isCloud && (!isSameTarget || usesOtherKey(baseConfig))) llmConfig.api_key = "";
  return { llmConfig, connectionId };
}
