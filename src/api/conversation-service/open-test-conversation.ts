/*
 * Starts a conversation for a test and reads back what came of it. The first helper puts a relay
 * before a new agent server, registers it, saves an LLM profile and only then starts, since the
 * start goes to whichever backend is active by then. The second polls the conversation's record
 * and afterwards fetches its events.
 */
import { type ConversationEvent, ConversationEventsClient } from "@velquin/agent-server-client";
import { expect, vi } from "vitest";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import { getConversationClientOptions } from "#/api/agent-server-config.ts";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { openTestRelay } from "#/api/open-test-relay.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import type { CreateConversationOptions } from "./create-conversation-options.ts";
import { createConversation } from "./create-conversation.ts";
import { batchGetAppConversations } from "./read-conversations.ts";

/** A conversation on an agent server of its own, which is active and tells what it receives. */
export async function openTestConversation(options: CreateConversationOptions = {}) {
  const { backend } = await openTestAgentServer();
  const relay = await openTestRelay(backend);
  setRegisteredBackends(() => [relay.backend]);
  await ProfilesService.saveProfile("default", {
    llm: { model: "rehearsal" },
    include_secrets: true,
  });
  const { active_agent_profile_id } = await AgentProfilesService.listProfiles();
  const agentProfileId = active_agent_profile_id ?? "";
  // The options come last, so a test can name another agent profile.
  const { id } = await createConversation({ agentProfileId, ...options });
  return { ...relay, id };
}

/** Waits for the end of the agent's turn, and gives all that has happened. */
export async function readTurn(conversationId: string): Promise<ConversationEvent[]> {
  // A failed `expect` makes `waitFor` poll again, for up to 15 seconds.
  const conversation = await vi.waitFor(async () => {
    const [found] = await batchGetAppConversations([conversationId]);
    expect(found?.execution_status).toBe("finished");
    return found;
  }, 15_000);
  // Address and key come from the record, so this also works for a conversation that a cloud runs
  // elsewhere.
  const options = getConversationClientOptions({
    conversationUrl: conversation?.conversation_url,
    sessionApiKey: conversation?.session_api_key,
  });
  const events = new ConversationEventsClient({ ...options, conversationId });
  // One page only, so at most 100 events.
  return (await events.search({ limit: 100 })).items;
}
