/*
 * Pins down which model, key and address a save sends, depending on the view, the authentication,
 * the backend and what is stored. The first table starts from the same typed key and address in
 * each row, the second from a model alone with another one stored. The last test covers a blank
 * model.
 */
import { expect, test } from "vitest";
import type { SettingsField } from "@velquin/agent-server-client";
import { buildLlmSettingsPayload } from "./build-llm-settings-payload.ts";

/**
 * The default address differs from the typed one, so a result shows which of the two was taken.
 */
const schema = {
  model_name: "AgentSettings",
  sections: [
    {
      key: "llm",
      label: "LLM",
      fields: [{ key: "llm.base_url", default: "https://standard" } as SettingsField],
    },
  ],
};

const typed = { api_key: "key", base_url: "https://own" };

test.each([
  [
    "basic",
    "openai/a",
    "api_key",
    false,
    { model: "m", api_key: "key", base_url: "https://standard" },
  ],
  ["advanced", "openai/a", "api_key", false, { model: "m", ...typed }],
  ["all", "velquin/a", "api_key", true, { model: "m" }],
  ["all", "velquin/a", "api_key", false, { model: "m", ...typed }],
  [
    "basic",
    " a ",
    "subscription",
    false,
    { model: "a", auth_type: "subscription", subscription_vendor: "openai" },
  ],
] as const)("a save from the %s view of %s with %s", (view, model, authType, isCloud, llm) => {
  // The diff's model "m" differs from the form's, which shows that an API key save passes it on,
  // while a subscription sends the form's own, trimmed from " a " to "a".
  const payload = { agent_settings_diff: { llm: { model: "m", ...typed } } };
  const values = { "llm.model": model, "llm.auth_type": authType };
  expect(
    buildLlmSettingsPayload(payload, { values, dirty: {}, view }, { schema, isCloud, stored: {} }),
  ).toEqual({ agent_settings_diff: { llm } });
});

// For toEqual an undefined property equals a missing one, so the first row expects no key to be
// sent, and the second an empty one.
test.each([
  ["openai/b", undefined],
  ["anthropic/b", ""],
])("the stored key stays with its provider when the model becomes %s", (model, api_key) => {
  const payload = { agent_settings_diff: { llm: { model } } };
  const form = { values: { "llm.model": model }, dirty: {}, view: "advanced" } as const;
  const backend = { schema, isCloud: true, stored: { model: "openai/a" } };
  const saved = buildLlmSettingsPayload(payload, form, backend);
  expect(saved.agent_settings_diff?.llm).toEqual({ model, api_key });
});

test("nothing is saved without a model", () => {
  const form = { values: { "llm.model": " " }, dirty: {}, view: "basic" } as const;
  const backend = { schema, isCloud: false, stored: {} };
  expect(() => buildLlmSettingsPayload({}, form, backend)).toThrow("SETTINGS$MODEL_REQUIRED");
});
