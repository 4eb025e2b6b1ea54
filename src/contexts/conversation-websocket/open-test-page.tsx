/*
 * Puts the real conversation provider into a test without drawing the page, so that a test can
 * talk to a server and look at the connection. A backend must be registered first, then a
 * conversation started with the profile id that this gives, and then a page opened for it. Only
 * the socket, the timers and the telemetry are replaced; everything else goes the page's own way.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, renderHook } from "@testing-library/react";
import type { ReactNode } from "react";
import { onTestFinished } from "vitest";
import WebSocket from "ws";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { createConversation } from "#/api/conversation-service/create-conversation.ts";
import { batchGetAppConversations } from "#/api/conversation-service/read-conversations.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import type { AppConversation } from "#/types/app-conversation.ts";
import { useConversationWebSocket } from "./conversation-websocket-context.ts";
import { ConversationWebSocketProvider } from "./conversation-websocket-provider.tsx";
import { schedule } from "./schedule.ts";

/** Makes the server the page's own, with an agent that needs no model. Gives the agent's profile. */
export async function registerTestBackend(backend: Backend): Promise<string> {
  // Comes first, as none of the calls after it is told which server to use.
  setRegisteredBackends(() => [backend]);
  const profile = { llm: { model: "rehearsal" }, include_secrets: true };
  await ProfilesService.saveProfile("default", profile);
  const { active_agent_profile_id } = await AgentProfilesService.listProfiles();
  return active_agent_profile_id ?? "";
}

/**
 * Creating gives the id, but the page also needs the address and the session key, so the whole
 * conversation is read back.
 */
export async function startTestConversation(agentProfileId: string): Promise<AppConversation> {
  const { id } = await createConversation({ agentProfileId, agentProfileKind: "velquin" });
  const [conversation] = await batchGetAppConversations([id]);
  if (!conversation) throw new Error("The conversation was not created.");
  return conversation;
}

type PageOptions = {
  planners?: AppConversation[];
  /** What the page remembers of earlier visits. */
  queryClient?: QueryClient;
  /** So many times sooner than usual the page loses its patience. */
  haste?: number;
};

/** Shows a conversation as the page does, but for its looks. */
export function openTestPage(
  { id, conversation_url, session_api_key }: AppConversation,
  { planners = [], queryClient = new QueryClient(), haste = 1 }: PageOptions = {},
) {
  // Unmounts at the end of the test whatever page it has not closed itself.
  onTestFinished(cleanup);
  const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };
  // Made once for each page, outside the wrapper, so that every render passes the same object to
  // the provider.
  const surroundings = {
    // The test's browser can't open sockets.
    open: (address: string) => new WebSocket(address) as unknown as globalThis.WebSocket,
    // With a haste of 50, a wait of 45 000 ms takes 900 ms.
    schedule: (run: () => void, delayMs: number) => schedule(run, delayMs / haste),
  };
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={queryClient}>
      <ActiveBackendProvider telemetry={telemetry}>
        <ConversationWebSocketProvider
          conversationId={id}
          conversationUrl={conversation_url}
          sessionApiKey={session_api_key}
          subConversationIds={planners.map((planner) => planner.id)}
          subConversations={planners}
          surroundings={surroundings}
        >
          {children}
        </ConversationWebSocketProvider>
      </ActiveBackendProvider>
    </QueryClientProvider>
  );
  const { result, unmount } = renderHook(useConversationWebSocket, { wrapper });
  return {
    // Read anew at each access, because a render replaces the value. Whoever keeps a copy sees an
    // old state.
    get connection() {
      return result.current;
    },
    // Being async, it turns whatever sendMessage throws into a rejection that the caller can
    // catch.
    async say(text: string) {
      const content = [{ type: "text" as const, text }];
      return result.current?.sendMessage({ role: "user", content });
    },
    close: unmount,
  };
}
