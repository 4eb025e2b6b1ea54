import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useUnifiedAgentProfilesAvailable } from "#/hooks/agent-profiles/use-agent-profiles-available.ts";
import { useDeploymentSwitch } from "#/hooks/backends/use-deployment-switch.ts";
import { useCloudMcpSettingsUrl } from "#/hooks/cloud/use-cloud-mcp-settings-url.ts";
import { useTavrelExtensionsSupport } from "#/hooks/tavrel-extensions/use-tavrel-extensions-support.ts";
import { cloudSettingsUrl } from "#/utils/git/cloud-integrations-url.ts";
import { type ExtensionsNavItem, listExtensionsNavItems } from "./extensions-nav-items.ts";

export const useMarketplaceEnabled = () =>
  useDeploymentSwitch("isMarketplaceEnabled", "marketplace");

/** With the address of the cloud's own page, where that has the thing. */
type ResolvedItem = ExtensionsNavItem & { externalUrl: string | null };

/** What there is to customize on the active backend. */
export function useExtensionsNavItems(): ResolvedItem[] {
  const { backend } = useActiveBackend();
  const { url: mcpUrl } = useCloudMcpSettingsUrl();
  const isCloud = backend.kind === "cloud";
  const items = listExtensionsNavItems({
    isCloud,
    hasMarketplace: useMarketplaceEnabled().isOn,
    hasApps: useTavrelExtensionsSupport().isSupported,
    hasUnifiedProfiles: useUnifiedAgentProfilesAvailable(),
  });
  // The cloud finds the organisation of its skills by itself.
  const skillsUrl = isCloud ? cloudSettingsUrl(backend, "/settings/skills", null) : null;
  return items.map((item) => ({
    ...item,
    externalUrl: item.to === "/mcp" ? mcpUrl : item.to === "/skills" ? skillsUrl : null,
  }));
}
