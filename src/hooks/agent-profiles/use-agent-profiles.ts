/*
 * Reads the agent profiles through the shared list hook, with the service connected to the
 * environment that the hook hands in; callers can switch it off.
 */
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import { connect } from "#/api/connect.ts";
import { AGENT_PROFILES_QUERY_KEYS, AGENT_PROFILES_RETRY_OPTIONS } from "#/hooks/query-keys.ts";
import { useBackendList } from "#/hooks/backends/use-backend-list.ts";

export function useAgentProfiles({ enabled = true } = {}) {
  return useBackendList(
    AGENT_PROFILES_QUERY_KEYS.all,
    (environment) => connect(environment, AgentProfilesService).listProfiles(),
    { ...AGENT_PROFILES_RETRY_OPTIONS, enabled },
  );
}
