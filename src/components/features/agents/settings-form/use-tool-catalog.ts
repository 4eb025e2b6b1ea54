/*
 * Queries the server's tool catalogue without automatic retries, so a failure reaches the form at
 * once and the user can retry there.
 */
import { connect } from "#/api/connect.ts";
import { ToolCatalogService } from "#/api/tool-catalog-service.ts";
import { useBackendList } from "#/hooks/backends/use-backend-list.ts";
import { TOOL_CATALOG_QUERY_KEYS } from "#/hooks/query-keys.ts";

export function useToolCatalog({ enabled = true } = {}) {
  return useBackendList(
    TOOL_CATALOG_QUERY_KEYS.all,
    (environment) => connect(environment, ToolCatalogService).getCatalog(),
    { enabled, retry: false },
  );
}
