import { offers } from "#/api/backend-registry/backend-offers.ts";
import { connect } from "#/api/connect.ts";
import { ProviderConnectionsService } from "#/api/llm-profiles/provider-connections-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useBackendList } from "#/hooks/backends/use-backend-list.ts";
import { PROVIDER_CONNECTIONS_QUERY_KEYS } from "#/hooks/query-keys.ts";

/** Without data where there are none to choose from: also on a cloud without an organisation. */
export function useProviderConnections() {
  const { backend, orgId } = useActiveBackend();
  return useBackendList(
    PROVIDER_CONNECTIONS_QUERY_KEYS.all,
    (environment) => connect(environment, ProviderConnectionsService).list(),
    { enabled: !offers(backend, "accounts") || orgId !== null },
  );
}
