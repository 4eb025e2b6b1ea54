/*
 * Works out which built-in entries the active backend can use and marks which of them are
 * installed. `useOfferedEntries` filters the fixed catalogue by what the backend supports, and
 * `useBuiltInEntries` adds the installed state from the settings, the plugins and the apps.
 */
import { useMemo } from "react";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useNativeGitIntegrations } from "#/hooks/cloud/use-native-git-integrations.ts";
import { useInstalledPlugins } from "#/hooks/plugins/use-installed-plugins.ts";
import { usePluginsMarketplaceCatalog } from "#/hooks/plugins/use-plugins-marketplace-catalog.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { useInstalledTavrelExtensions } from "#/hooks/tavrel-extensions/use-installed-tavrel-extensions.ts";
import { useTavrelExtensionsSupport } from "#/hooks/tavrel-extensions/use-tavrel-extensions-support.ts";
import { hasAutomationSubPage } from "#/manifests/automation-interface.ts";
import { isAutomationHidden } from "#/utils/automations/automation-catalogue.ts";
import { flattenMcpConfig } from "#/utils/extensions/mcp-config.ts";
import { isExtensionsNavItemVisible } from "../extensions-nav-items.ts";
import { BUILT_IN_CATALOGUE } from "./built-in-catalogue.ts";
import { type CatalogueEntry, isInstalledServer } from "./catalogue-entry.ts";
import { KIND_PAGES } from "./entry-actions.ts";

/** What the active backend can use of the built-in catalogue. */
function useOfferedEntries(): CatalogueEntry[] {
  const isCloud = useActiveBackend().backend.kind === "cloud";
  const { isSupported: hasApps } = useTavrelExtensionsSupport();
  const { data: plugins } = usePluginsMarketplaceCatalog();
  const { deploymentMode } = useNativeGitIntegrations();
  // Only an explicit `disabled` hides the plugins, so they are offered while the plugin catalogue
  // is still loading.
  const hasPlugins = !plugins?.disabled;
  return useMemo(
    () =>
      BUILT_IN_CATALOGUE.filter(({ kind, name }) => {
        // Automations are decided here and return early, so the rules for navigation items below
        // don't apply to them.
        if (kind === "automation") {
          return hasAutomationSubPage("templates") && !isAutomationHidden(name, deploymentMode);
        }
        if (kind === "plugin" && !hasPlugins) return false;
        // Other kinds are offered where the page that manages them is visible, so that an entry
        // does not lead to a page the user can't reach.
        return isExtensionsNavItemVisible(KIND_PAGES[kind], {
          isCloud,
          hasApps,
          hasMarketplace: true,
        });
      }),
    [isCloud, hasApps, hasPlugins, deploymentMode],
  );
}

/** With what is known of each on the active backend, once `isReady`. */
export function useBuiltInEntries(): { entries: CatalogueEntry[]; isReady: boolean } {
  const offered = useOfferedEntries();
  const settings = useSettings();
  const plugins = useInstalledPlugins();
  const apps = useInstalledTavrelExtensions();

  const entries = useMemo(() => {
    const servers = flattenMcpConfig(settings.data?.mcp_config ?? {});
    // Null means that the state is not known, which is the case for skills and automations. It
    // must not be merged with `false`, which says that the entry is not installed.
    const isInstalled = (entry: CatalogueEntry): boolean | null => {
      const { kind, name } = entry;
      if (kind === "mcp") return isInstalledServer(entry, servers);
      // Data that has not arrived reads as not installed, so callers should wait for `isReady`
      // before they rely on this.
      if (kind === "plugin") return plugins.data?.some((plugin) => plugin.name === name) ?? false;
      if (kind === "app") return apps.data?.some((app) => app.name === name) ?? false;
      return null;
    };
    // Copies each entry, because the originals belong to the shared catalogue constant.
    return offered.map((entry) => ({ ...entry, installed: isInstalled(entry) }));
  }, [offered, settings.data, plugins.data, apps.data]);

  // True once none of the three queries is loading, which is also so after one has failed. The
  // queries behind `useOfferedEntries` are not counted.
  return { entries, isReady: ![settings, plugins, apps].some(({ isLoading }) => isLoading) };
}
