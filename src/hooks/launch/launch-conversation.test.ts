// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { openTestRelay } from "#/api/open-test-relay.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { launchConversation } from "./launch-conversation.ts";

/**
 * Each launch gets a new QueryClient, so no list cached by an earlier launch is reused and a
 * profile activated in between is seen.
 */
const launch = (backendId: string, agentProfileId?: string) =>
  launchConversation(
    { queryClient: new QueryClient(), backendId, orgId: null, agentProfileId },
    { initialUserMsg: "Hello" },
  );

test("a conversation remembers its LLM profile, and none starts without its subscription", async () => {
  const { backend, getRequests, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  const save = (name: string, llm: Record<string, string>) =>
    ProfilesService.saveProfile(name, { llm, include_secrets: true });
  await save("fast", { model: "openai/gpt-4o" });
  await save("chatgpt", { model: "openai/gpt-5", auth_type: "subscription" });
  await ProfilesService.activateProfile("fast");

  const { app_conversation_id } = await launch(backend.id);
  expect(getStoredConversationMetadata(app_conversation_id ?? "")?.active_profile).toBe("fast");

  await ProfilesService.activateProfile("chatgpt");
  await setFaults({
    method: "GET",
    path: "/api/llm/subscription/openai/status",
    body: { connected: false },
  });
  await expect(launch(backend.id)).rejects.toThrow("Connect your ChatGPT subscription");
  // Both launches went to the same server, so the one creation is that of the first. The second
  // has to fail in the subscription check, which runs before the request that creates.
  const creations = (await getRequests()).filter(({ path }) => path === "/api/conversations");
  expect(creations).toHaveLength(1);
});

test("a switch at any moment of a launch starts nothing on the other backend", async () => {
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  const agentProfileId = (await AgentProfilesService.listProfiles()).profiles[0]?.id;

  // Each round switches one request later than the round before. If a launch makes 3 requests,
  // rounds 0 to 2 are disturbed, and round 3 runs through without a switch and ends the loop.
  for (let moment = 0, isDisturbed = true; isDisturbed; moment += 1) {
    const other = await openTestRelay({ ...backend, id: `other ${moment}` });
    const first = await openTestRelay({ ...backend, id: `first ${moment}` }, (_, index) => {
      if (index === moment) setActiveBackendSelection({ backendId: other.backend.id, orgId: null });
    });
    setRegisteredBackends(() => [first.backend, other.backend]);
    setActiveBackendSelection({ backendId: first.backend.id, orgId: null });
    // Success and failure both become one string, so a single expectation can cover them.
    const outcome = await launch(first.backend.id, agentProfileId).then(
      ({ agent_server_url }) => agent_server_url,
      ({ message }: Error) => message,
    );

    isDisturbed = moment < first.received.length;
    const isStarted = first.received.some(({ line }) => line === "POST /api/conversations");
    // Reading from the other backend is allowed. Anything but a GET there would mean that the
    // launch had followed the switch.
    expect(other.received.filter(({ line }) => !line.startsWith("GET "))).toEqual([]);
    // The creation request is the point of no return: once the first backend has it, the launch
    // must succeed there, even if the switch came during that very request. Before it, the launch
    // must fail.
    expect(outcome).toBe(
      isStarted ? first.backend.host : I18nKey.CONVERSATION$START_ENVIRONMENT_CHANGED,
    );
  }
});
