import { isNoBackend } from "#/api/backend-registry/backend.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useCloudIntegrationsConfig } from "#/hooks/cloud/use-cloud-integrations-config.ts";

/** Whether apps can be installed on the active backend. A cloud keeps them for an organisation. */
export function useTavrelExtensionsSupport() {
  const { backend, orgId } = useActiveBackend();
  const { data: config, isLoading } = useCloudIntegrationsConfig();
  const isSupported =
    backend.kind === "cloud"
      ? orgId !== null && config?.isTavrelAppsEnabled === true
      : !isNoBackend(backend);
  return { isSupported, isLoading };
}
