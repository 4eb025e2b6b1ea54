// @vitest-environment jsdom
import { expect, test } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import {
  getModelRouter,
  listConversationLlmProfiles,
  saveConversationLlmProfile,
  switchProfile,
} from "./configure-conversation.ts";
import { openTestConversation } from "./open-test-conversation.ts";

test("a conversation switches to another LLM profile, and back", async () => {
  const { id } = await openTestConversation();
  await ProfilesService.saveProfile("fast", { llm: { model: "a/b" }, include_secrets: true });
  // The second switch to "fast" finds its route already there, so the router below lists that name
  // once.
  for (const name of ["fast", "default", "fast"]) await switchProfile(id, name);
  expect(await getModelRouter(id)).toMatchObject({
    routes: [{ name: "default" }, { name: "fast" }],
    selection: { mode: "manual", manual_route_name: "fast" },
  });
  // A switch within a conversation leaves the profile for new conversations as it was.
  expect((await ProfilesService.listProfiles()).active_profile).not.toBe("fast");
});

test("a profile for the cloud's own models gets the key that its runtime holds", async () => {
  const { served, planAnswer } = await openTestCloud();
  const runtime = {
    conversationUrl: `${served.host}/api/conversations/a`,
    sessionApiKey: served.apiKey,
  };
  // Passes the runtime along, so the profiles are kept where the conversation runs and not in the
  // cloud's own settings.
  const save = (name: string, model: string, api_key?: string) =>
    saveConversationLlmProfile(
      "a",
      name,
      { llm: { model, api_key }, include_secrets: true },
      runtime,
    );
  const hasKey = async (name: string) =>
    (await listConversationLlmProfiles("a", runtime)).profiles.find(
      (profile) => profile.name === name,
    )?.api_key_set;

  // Has a key, but for a model of another provider, so the key must not be lent to the next
  // profile.
  await save("foreign", "openai/gpt-4o", "a foreign key");
  await save("first", "velquin/small");
  // No profile has a fitting key yet, and the save goes through without one.
  expect(await hasKey("first")).toBe(false);
  await save("issued", "velquin/small", "the cloud's key");
  // Typed without a key. The search passes over "foreign" for its model and "first" for its
  // missing key, and takes the one of "issued".
  await save("second", "velquin/large");
  expect(await hasKey("second")).toBe(true);

  // The record has a session key but no address, and the runtime passed below an address but no
  // key. The two halves aren't combined, so the call fails.
  await planAnswer("GET", "/api/v1/app-conversations", 200, [{ id: "a", session_api_key: "key" }]);
  await expect(listConversationLlmProfiles("a", { conversationUrl: "http://a" })).rejects.toThrow(
    "Conversation sandbox is still starting.",
  );
});
