/*
 * Lists the meta profiles in the same way as other backend lists: useBackendList supplies the
 * environment, and the caller may switch the query off.
 */
import { connect } from "#/api/connect.ts";
import { MetaProfilesService } from "#/api/llm-profiles/meta-profiles-service.ts";
import { META_PROFILES_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useBackendList } from "#/hooks/backends/use-backend-list.ts";

export function useMetaProfiles({ enabled = true } = {}) {
  return useBackendList(
    META_PROFILES_QUERY_KEYS.all,
    (environment) => connect(environment, MetaProfilesService).listMetaProfiles(),
    { enabled },
  );
}
