import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useCloudIntegrationsConfig } from "#/hooks/cloud/use-cloud-integrations-config.ts";

/** Every agent server has agent profiles; a cloud says whether it has. */
export function useAgentProfilesAvailable(): boolean {
  const { backend } = useActiveBackend();
  const { data: config } = useCloudIntegrationsConfig();
  if (!offers(backend, "integrations")) return true;
  const isAvailable =
    config?.deploymentMode === "self_hosted"
      ? config.isAgentProfilesEnabled
      : config?.isUnifiedAgentProfilesEnabled;
  return isAvailable ?? false;
}

/** Whether the profiles of the backend hold all that its settings say of the agent. */
export function useUnifiedAgentProfilesAvailable(): boolean {
  const { backend } = useActiveBackend();
  const { data: config } = useCloudIntegrationsConfig();
  const isAvailable = useAgentProfilesAvailable();
  if (!offers(backend, "integrations")) return true;
  return isAvailable && config?.isUnifiedAgentProfilesEnabled === true;
}
