/*
 * Checks how a stored model configuration is cleaned, and that a subscription is asked about only
 * where one is used.
 */
import { expect, test } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { DEFAULT_SETTINGS } from "#/api/settings/settings.ts";
import { assertSubscriptionAuthReady, buildNormalizedLlmSettings } from "./llm-settings.ts";

test("a configuration keeps only the way of signing in that it uses", () => {
  const model = "openai/gpt-4o";
  const subscription = { auth_type: "subscription", subscription_vendor: "openai" } as const;
  // In turn: blank fields vanish and the default model steps in; a key drops the leftover vendor
  // and is trimmed; a subscription drops the key and gains its vendor.
  for (const [config, expected] of [
    [{ model: " ", api_key: " ", base_url: "" }, { model: DEFAULT_SETTINGS.llm_model }],
    [
      { ...subscription, auth_type: "api_key", model, api_key: " key ", top_p: 1 },
      { model, api_key: "key", top_p: 1 },
    ],
    [
      { auth_type: "subscription", model, api_key: "key" },
      { ...subscription, model },
    ],
  ] as const) {
    // The strict comparison also fails on keys that are present but undefined, so unused fields
    // must really be gone.
    expect(buildNormalizedLlmSettings(config)).toStrictEqual(expected);
  }
});

test("a model that a subscription pays for needs the subscription", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  const status = { method: "GET", path: "/api/llm/subscription/openai/status" };
  const check = () => assertSubscriptionAuthReady({ llm: { auth_type: "subscription" } });
  await setFaults({ ...status, body: { connected: false } });
  await expect(check()).rejects.toThrow("Connect your ChatGPT subscription");
  // The server still answers "not connected" here, so this passes only because a key needs no
  // subscription.
  await assertSubscriptionAuthReady({ llm: { auth_type: "api_key" } });
  // An answer that says `authenticated` in place of `connected` has to count as well.
  await setFaults({ ...status, body: { authenticated: true } });
  await check();
});
