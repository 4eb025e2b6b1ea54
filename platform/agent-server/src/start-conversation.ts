/*
 * Looks up the server's active agent profile, then creates a conversation with it and with
 * defaults that the caller can override.
 */
import {
  AgentProfilesClient,
  ConversationClient,
  type StartConversationRequest,
} from "@velquin/agent-server-client";

/** Starts a conversation with the active agent that asks for no consent. */
export async function startConversation(
  server: { host: string; apiKey?: string },
  request: Partial<StartConversationRequest> = {},
) {
  const { active_agent_profile_id } = await new AgentProfilesClient(server).listAgentProfiles();
  // `request` is spread last, so its fields win. The spread is shallow: a given `workspace`
  // replaces the default one whole.
  return new ConversationClient(server).createConversation({
    agent_profile_id: active_agent_profile_id ?? "",
    workspace: { kind: "LocalWorkspace", working_dir: "work" },
    client_tools: [],
    confirmation_policy: { kind: "NeverConfirm" },
    max_iterations: 500,
    stuck_detection: true,
    autotitle: true,
    worktree: false,
    tags: {},
    ...request,
  });
}
