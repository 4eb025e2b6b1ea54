// @vitest-environment jsdom
import { expect, test } from "vitest";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { fetchCloudSettings, saveCloudSettings } from "./cloud-settings.ts";

test("settings come in blocks, also from a cloud that has them flat", async () => {
  const { planAnswer } = await openTestCloud();
  // A planned answer serves one read, so the plain fetch at the end of this test gets the test
  // cloud's own settings.
  const read = async (flat: Record<string, unknown>) => {
    await planAnswer("GET", "/api/v1/settings", 200, flat);
    const { agent_settings, conversation_settings } = await fetchCloudSettings(getActiveBackend());
    return [agent_settings, conversation_settings];
  };
  const flat = { llm_model: "m", condenser_max_size: 240, agent: null, mcp_config: {} };
  // An empty agent_settings counts as no block, so the flat fields are gathered: agent null and
  // the empty mcp_config drop out, while the null of security_analyzer is kept.
  expect(await read({ ...flat, agent_settings: {}, security_analyzer: null })).toEqual([
    { llm: { model: "m" }, condenser: { max_size: 240 } },
    { security_analyzer: null },
  ]);
  // A filled block is taken whole: the flat model "m" and size 240 are not merged into it.
  expect(await read({ ...flat, agent_settings: { agent: "a" } })).toEqual([{ agent: "a" }, {}]);
  // What the cloud really has.
  expect(await fetchCloudSettings(getActiveBackend())).toMatchObject({
    agent_settings: { llm: {} },
    llm_api_key_set: false,
    provider_tokens_set: {},
  });
});

test("only what has changed is saved", async () => {
  const { getRequests } = await openTestCloud();
  const bodyOf = async (diff: Parameters<typeof saveCloudSettings>[0]) => {
    await saveCloudSettings(diff, getActiveBackend());
    return (await getRequests()).at(-1)?.body;
  };
  // Without the null agent_context the difference is empty and is dropped, yet the POST still goes
  // out.
  expect(await bodyOf({ agent_settings_diff: { agent_context: null } })).toEqual({});
  // The empty conversation difference is dropped, but the empty disabled_skills is sent, as
  // preferences are not filtered by being filled.
  expect(
    await bodyOf({
      agent_settings_diff: { agent_context: null, agent: "a" },
      conversation_settings_diff: {},
      app_preferences: { language: "de", disabled_skills: [], git_user_name: undefined },
    }),
  ).toEqual({ agent_settings_diff: { agent: "a" }, language: "de", disabled_skills: [] });
});
