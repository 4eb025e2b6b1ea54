/*
 * Lists installable entries and decides what happens when the user acts on one. `actionFor` gives
 * the browser an action for each entry, and its `run` ends in `act`, which opens a page, installs
 * at once or asks for a server's details in a modal.
 */
import type { Marketplace } from "@velquin/agent-server-client";
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import { useState } from "react";
import { InstallServerModal } from "#/components/blocks/mcp/install-dialog/install-server-modal.tsx";
import { useUnifiedAgentProfilesAvailable } from "#/hooks/agent-profiles/use-agent-profiles-available.ts";
import { useInstallMarketplaceEntry } from "#/hooks/marketplaces/use-marketplace-changes.ts";
import type { MarketplaceTarget } from "#/hooks/mcp/use-add-mcp-server.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { isMcpCatalogEntry } from "#/utils/extensions/is-mcp-catalog-entry.ts";
import { CatalogueBrowser } from "./catalogue-browser.tsx";
import type { CatalogueEntry } from "./catalogue-entry.ts";
import {
  type EntryAction,
  getActionLabel,
  getBlockedReason,
  getEntryPath,
} from "./entry-actions.ts";
import { useBusyEntries } from "./use-busy-entries.ts";

type InstallableCatalogueProps = {
  marketplaces: readonly Marketplace[];
  entries: readonly CatalogueEntry[];
};

/** What marketplaces hold; the agent server installs it from there. */
export function InstallableCatalogue({ marketplaces, entries }: InstallableCatalogueProps) {
  const { navigate } = useNavigation();
  const hasUnifiedProfiles = useUnifiedAgentProfilesAvailable();
  const { busyIds, run } = useBusyEntries();
  const { mutateAsync: install } = useInstallMarketplaceEntry();
  // Null while no server is being set up. Manifest and target are kept together, so the modal
  // can't get one entry's form with another's marketplace.
  const [server, setServer] = useState<{
    manifest: IntegrationCatalogEntry;
    target: MarketplaceTarget;
  } | null>(null);

  function act(entry: CatalogueEntry, onDone: () => void) {
    const { id, kind, name, marketplace, manifest, installed, install_state } = entry;
    // Only a plain `false` leads to an installation. With `true` or `null`, and for automations in
    // any state, the user is taken to the entry's page instead.
    if (kind === "automation" || installed !== false) {
      navigate(getEntryPath(entry, hasUnifiedProfiles));
    } else if (kind !== "mcp") {
      // `force` is true only if the same entry is already installed from another source, which the
      // panel warns of beforehand.
      const request = { kind, name, force: install_state === "other_source" };
      // `onDone` is called only if the installation succeeds, so after a failure the panel stays
      // open.
      run(id, () => install({ marketplace, request }), onDone);
    } else if (isMcpCatalogEntry(manifest)) {
      // The panel is closed first, so that the server modal takes its place and does not open on
      // top of it.
      onDone();
      setServer({ manifest, target: { marketplace, name } });
    }
  }

  const actionFor = (entry: CatalogueEntry): EntryAction => ({
    label: getActionLabel(entry),
    isBusy: busyIds.includes(entry.id),
    blockedReason: getBlockedReason(
      entry,
      marketplaces.find(({ name }) => name === entry.marketplace),
    ),
    run: (onDone) => act(entry, onDone),
  });

  return (
    <>
      <CatalogueBrowser entries={entries} actionFor={actionFor} />
      {server && (
        <InstallServerModal
          entry={server.manifest}
          marketplaceTarget={server.target}
          onClose={() => setServer(null)}
        />
      )}
    </>
  );
}
