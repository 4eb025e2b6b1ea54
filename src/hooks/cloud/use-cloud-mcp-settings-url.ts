import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { cloudSettingsUrl } from "#/utils/git/cloud-integrations-url.ts";
import { useCloudIntegrationsConfig } from "./use-cloud-integrations-config.ts";

/** Where a company's own cloud keeps the MCP servers of its organisations; null on other backends. */
export function useCloudMcpSettingsUrl() {
  const { backend, orgId } = useActiveBackend();
  const { data, isLoading } = useCloudIntegrationsConfig();
  const isManaged = data?.deploymentMode === "self_hosted" && data.isOrgMcpServersEnabled;
  return {
    url: isManaged ? cloudSettingsUrl(backend, "/settings/mcp", orgId) : null,
    isLoading,
  };
}
