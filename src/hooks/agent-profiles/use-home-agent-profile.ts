/*
 * Loads the full profile behind the active summary while no conversation is open. The summary
 * gives the name, and the name drives both the query key and the request.
 */
import { skipToken, useQuery } from "@tanstack/react-query";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { AGENT_PROFILES_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { useActiveAgentProfile } from "./use-active-agent-profile.ts";

/** The whole profile of the agent that the next conversation runs, where none is open. */
export function useHomeAgentProfile() {
  const active = useActiveBackend();
  const { conversationId } = useOptionalConversationId();
  const { activeProfile } = useActiveAgentProfile();
  // Null stands for an open conversation as well as for no active profile.
  const name = conversationId === null ? (activeProfile?.name ?? null) : null;
  const detail = useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: AGENT_PROFILES_QUERY_KEYS.detail(active.backend.id, active.orgId, name ?? ""),
    queryFn: name ? () => connect(active, AgentProfilesService).getProfile(name) : skipToken,
  });
  // Without a name skipToken keeps the query idle, so isLoading is false then and not stuck at
  // true.
  return { profile: detail.data?.profile ?? null, isLoading: detail.isLoading };
}
