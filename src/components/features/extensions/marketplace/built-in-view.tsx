/*
 * Shows the built-in catalogue and decides what the button of an entry does. CatalogueBrowser asks
 * actionFor for each entry it draws, and the action it gets back leads to act when run. From there
 * the user is sent to a management page, gets the dialog for an MCP server, or starts a plugin or
 * app installation through run, which gets the entry's id that busyIds is checked against.
 */
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import { useState } from "react";
import { InstallServerModal } from "#/components/blocks/mcp/install-dialog/install-server-modal.tsx";
import { useUnifiedAgentProfilesAvailable } from "#/hooks/agent-profiles/use-agent-profiles-available.ts";
import { useCloudMcpSettingsUrl } from "#/hooks/cloud/use-cloud-mcp-settings-url.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useInstallPlugin } from "#/hooks/plugins/use-plugin-changes.ts";
import { usePluginsMarketplaceCatalog } from "#/hooks/plugins/use-plugins-marketplace-catalog.ts";
import { useCanManageTavrelExtensions } from "#/hooks/tavrel-extensions/use-can-manage-tavrel-extensions.ts";
import { useInstallTavrelExtension } from "#/hooks/tavrel-extensions/use-tavrel-extension-changes.ts";
import { isMcpCatalogEntry } from "#/utils/extensions/is-mcp-catalog-entry.ts";
import { CatalogueBrowser } from "./catalogue-browser.tsx";
import type { CatalogueEntry } from "./catalogue-entry.ts";
import { type EntryAction, getActionLabel, getEntryPath } from "./entry-actions.ts";
import { MarketplacePageHeader } from "./marketplace-page-header.tsx";
import { useBuiltInEntries } from "./use-built-in-entries.ts";
import { useBusyEntries } from "./use-busy-entries.ts";

/** The catalogue that comes with the page, for backends that keep no marketplaces. */
export function BuiltInView() {
  const { navigate } = useNavigation();
  const hasUnifiedProfiles = useUnifiedAgentProfilesAvailable();
  const { entries, isReady } = useBuiltInEntries();
  const { busyIds, run } = useBusyEntries();
  const { url: mcpSettingsUrl } = useCloudMcpSettingsUrl();
  const canManageApps = useCanManageTavrelExtensions();
  const { data: pluginCatalogue } = usePluginsMarketplaceCatalog();
  const { mutateAsync: installPlugin } = useInstallPlugin();
  const { mutateAsync: installApp } = useInstallTavrelExtension();
  // The integration whose install dialog is open, or null while there is none.
  const [server, setServer] = useState<IntegrationCatalogEntry | null>(null);

  // An entry that is installed, or whose state is null, has nothing to install here. One that
  // isn't installed still goes elsewhere if it is a server and there is a settings URL, or an app
  // that this user can't manage.
  function isManagedElsewhere({ kind, installed }: CatalogueEntry): boolean {
    if (installed !== false) return true;
    return kind === "mcp" ? mcpSettingsUrl !== null : kind === "app" && !canManageApps;
  }

  function act(entry: CatalogueEntry, onDone: () => void) {
    const { id, kind, name, manifest, install_source } = entry;
    if (isManagedElsewhere(entry)) {
      navigate(getEntryPath(entry, hasUnifiedProfiles));
    } else if (kind === "mcp" && isMcpCatalogEntry(manifest)) {
      // The panel is closed first because the dialog takes over from here. The installation isn't
      // passed to run, so it doesn't mark the entry as busy.
      onDone();
      setServer(manifest);
    } else if (kind === "plugin") {
      // The source named by the loaded plugin catalogue wins over the one built from the bundled
      // data. If neither gives a source, nothing is started.
      const known = pluginCatalogue?.plugins.find((plugin) => plugin.name === name);
      const { source, ref, repo_path } = known ?? install_source ?? {};
      if (source) run(id, () => installPlugin({ source, ref, repo_path }), onDone);
    } else if (kind === "app" && install_source) {
      run(id, () => installApp(install_source), onDone);
    }
  }

  // Entries with a known state wait until the installed lists are ready, as the choice between
  // installing and managing depends on them. Those with null don't wait. Plugins also wait for
  // their catalogue, where act looks up the source.
  const actionFor = (entry: CatalogueEntry): EntryAction => ({
    label: getActionLabel(entry),
    isBusy:
      busyIds.includes(entry.id) ||
      (entry.installed !== null && !isReady) ||
      (entry.kind === "plugin" && !pluginCatalogue),
    run: (onDone) => act(entry, onDone),
  });

  return (
    <>
      <MarketplacePageHeader />
      <CatalogueBrowser entries={entries} actionFor={actionFor} />
      {server && <InstallServerModal entry={server} onClose={() => setServer(null)} />}
    </>
  );
}
