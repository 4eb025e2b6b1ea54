/*
 * Lists the LLM profiles through useBackendList, which hands the callback the environment to
 * connect to. It is enabled unless the caller says otherwise.
 */
import { connect } from "#/api/connect.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { LLM_PROFILES_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useBackendList } from "#/hooks/backends/use-backend-list.ts";

export function useLlmProfiles({ enabled = true } = {}) {
  return useBackendList(
    LLM_PROFILES_QUERY_KEYS.all,
    (environment) => connect(environment, ProfilesService).listProfiles(),
    { enabled },
  );
}
