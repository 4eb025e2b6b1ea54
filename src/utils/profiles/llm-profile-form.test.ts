import type { LlmConfig, SettingsField } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import type { FormValues } from "#/utils/settings-schema/field-values.ts";
import {
  buildProfileLlmConfig,
  LLM_PROVIDER_CONNECTION_KEY,
  profileConfigToFormValues,
} from "./llm-profile-form.ts";
import { isProviderDefaultBaseUrl } from "./provider-base-url.ts";

const field = (key: string, changes: Partial<SettingsField> = {}): SettingsField => ({
  key,
  label: key,
  description: null,
  section: "llm",
  section_label: "LLM",
  value_type: "string",
  default: null,
  choices: [],
  depends_on: [],
  prominence: "critical",
  secret: false,
  required: false,
  ...changes,
});

const schema = {
  model_name: "AgentSettings",
  sections: [
    {
      key: "llm",
      label: "LLM",
      fields: [
        field("llm.model", { default: "openai/default" }),
        field("llm.api_key", { secret: true }),
        field("llm.aws_session_token", { secret: true }),
        field("llm.aws_access_key_id", { secret: true }),
        field("llm.temperature", { value_type: "number" }),
        field("llm.extra_headers", { value_type: "object", secret: true }),
      ],
    },
  ],
};

const stored: LlmConfig = {
  model: "openai/a",
  api_key: "ciphertext",
  aws_session_token: "ciphertext",
  base_url: "https://proxy",
  temperature: 0.5,
  extra_headers: { "X-Key": "ciphertext" },
  provider_connection_id: null,
  extra: "kept",
};

test("the form shows what is stored, but no secret", () => {
  expect(profileConfigToFormValues(schema, stored)).toEqual({
    "llm.model": "openai/a",
    "llm.api_key": "",
    "llm.aws_session_token": "**********",
    "llm.aws_access_key_id": "",
    "llm.temperature": "0.5",
    "llm.extra_headers": '{\n  "X-Key": "**********"\n}',
    "llm.provider_connection_id": "",
  });
  expect(profileConfigToFormValues(schema, {})).toMatchObject({ "llm.model": "openai/default" });
  expect(profileConfigToFormValues(null, { ...stored, provider_connection_id: "c" })).toEqual({
    "llm.model": "openai/a",
    "llm.api_key": "",
    "llm.base_url": "https://proxy",
    "llm.auth_type": "api_key",
    "llm.subscription_vendor": "openai",
    "llm.provider_connection_id": "c",
  });
});

type Form = Partial<Omit<Parameters<typeof buildProfileLlmConfig>[0], "values">>;

const linked = { [LLM_PROVIDER_CONNECTION_KEY]: " c " };
const ofCloud = { ...stored, api_key: null, extra_headers: undefined, base_url: undefined };
const ofSubscription: LlmConfig = {
  ...stored,
  api_key: undefined,
  base_url: undefined,
  auth_type: "subscription",
  subscription_vendor: "openai",
};
const withoutKey = { api_key: undefined, extra_headers: undefined, base_url: undefined };

test.each<[what: string, changed: Record<string, unknown>, form: Form, saved: LlmConfig]>([
  ["nothing", {}, {}, {}],
  ["a key", { api_key: " typed " }, {}, { api_key: "typed" }],
  ["a blank key", { api_key: " " }, {}, {}],
  [
    "a header",
    { extra_headers: { "X-Key": "**********", "X-New": "typed" } },
    {},
    { extra_headers: { "X-Key": "ciphertext", "X-New": "typed" } },
  ],
  ["the model", { model: "b" }, {}, { model: "b", ...withoutKey }],
  [
    "the model of a provider",
    { model: "openai/b" },
    { baseConfig: { ...stored, base_url: null } },
    { model: "openai/b", base_url: undefined },
  ],
  [
    "the provider",
    { model: "anthropic/b" },
    { baseConfig: { ...stored, base_url: null }, view: "advanced" },
    { ...withoutKey, model: "anthropic/b", base_url: null },
  ],
  ["the model in detail", { model: "b" }, { view: "advanced" }, { model: "b" }],
  [
    "the authentication",
    { auth_type: "subscription", model: " b " },
    {},
    { ...withoutKey, model: "b", auth_type: "subscription", subscription_vendor: "openai" },
  ],
  [
    "the authentication and the headers",
    {
      auth_type: "subscription",
      model: "b",
      extra_headers: { "X-Key": "**********", "X-New": "typed" },
    },
    {},
    {
      ...withoutKey,
      model: "b",
      auth_type: "subscription",
      subscription_vendor: "openai",
      extra_headers: { "X-New": "typed" },
    },
  ],
  [
    "a subscription's model",
    { model: "b" },
    { baseConfig: ofSubscription },
    { ...ofSubscription, model: "b", stream: true },
  ],
  [
    "the model of a cloud",
    { model: "velquin/b" },
    { isCloud: true },
    { ...withoutKey, model: "velquin/b" },
  ],
  [
    "the provider on a cloud",
    { model: "anthropic/b" },
    { baseConfig: ofCloud, isCloud: true },
    { ...withoutKey, model: "anthropic/b", api_key: "" },
  ],
  [
    "the model of a provider on a cloud",
    { model: "openai/b" },
    { baseConfig: ofCloud, isCloud: true },
    { ...withoutKey, model: "openai/b" },
  ],
  [
    "the connection to none on a cloud",
    {},
    { baseConfig: { ...ofCloud, provider_connection_id: "c" }, isCloud: true },
    { ...withoutKey, api_key: "" },
  ],
  [
    "a new profile's model",
    { model: "b" },
    { baseConfig: {} },
    {
      ...withoutKey,
      model: "b",
      temperature: undefined,
      aws_session_token: undefined,
      extra: undefined,
    },
  ],
])("a save after a change of %s", (_what, changed, form, saved) => {
  const options = { view: "basic", supportsConnections: true, isCloud: false } as const;
  const values: FormValues = {};
  expect(
    buildProfileLlmConfig({ baseConfig: stored, dirtyLlm: changed, values, ...options, ...form }),
  ).toEqual({
    connectionId: "",
    llmConfig: {
      ...stored,
      stream: true,
      auth_type: "api_key",
      subscription_vendor: null,
      ...saved,
    },
  });
});

test("a connection takes the place of a key, where the backend has connections", () => {
  const form = {
    baseConfig: stored,
    dirtyLlm: { api_key: "typed" },
    values: linked,
    view: "basic",
    isCloud: false,
  } as const;
  const { connectionId, llmConfig } = buildProfileLlmConfig({ ...form, supportsConnections: true });
  expect(connectionId).toBe("c");
  expect(llmConfig).toMatchObject({ provider_connection_id: "c", model: "openai/a" });
  expect(Object.keys(llmConfig)).not.toContain("api_key");
  expect(buildProfileLlmConfig({ ...form, supportsConnections: false })).toMatchObject({
    connectionId: "",
    llmConfig: { provider_connection_id: null, api_key: "typed" },
  });
});

test.each([
  ["openai/a", "https://API.openai.com/v1//?x", true],
  ["openai/a", "https://api.kimi.com/coding/v1", false],
  ["anthropic/a", "https://api.kimi.com/coding/v1/", true],
  ["a", " api.openai.com/ ", false],
])("for %s, %s is the provider's own address: %s", (model, address, isDefault) => {
  expect(isProviderDefaultBaseUrl(model, address)).toBe(isDefault);
});
