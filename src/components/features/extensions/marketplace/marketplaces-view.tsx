/*
 * Holds the page for a server's marketplaces: which one is chosen, whether the form for adding one
 * is open, and the catalogue they share. The catalogue is loaded once for all marketplaces, and
 * choosing one only filters its entries and errors.
 */
import type { Marketplace } from "@velquin/agent-server-client";
import { useMemo, useState } from "react";
import { useMarketplaceCatalog } from "#/hooks/marketplaces/use-marketplaces.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { flattenMcpConfig } from "#/utils/extensions/mcp-config.ts";
import { AddMarketplaceModal } from "./add-marketplace-modal.tsx";
import { listCatalogueEntries } from "./catalogue-entry.ts";
import { CatalogueErrors } from "./catalogue-errors.tsx";
import { InstallableCatalogue } from "./installable-catalogue.tsx";
import { MarketplaceLoadError } from "./marketplace-load-error.tsx";
import { MarketplaceLoading } from "./marketplace-loading.tsx";
import { MarketplacePageHeader } from "./marketplace-page-header.tsx";
import { MarketplacePickerBar } from "./marketplace-picker-bar.tsx";

/** The marketplaces of an agent server, and what they hold. */
export function MarketplacesView({ marketplaces }: { marketplaces: readonly Marketplace[] }) {
  // The name is kept and not the object, so `selected` is looked up in the latest list on each
  // render. Null, or a name that is no longer in the list, shows everything.
  const [selectedName, setSelectedName] = useState<string | null>(null);
  const [isAdding, setIsAdding] = useState(false);
  const { data: settings } = useSettings();
  // `error` and `catalogue` can both be set, when a refetch fails after an earlier success. The
  // notice then appears above the entries and does not replace them.
  const { data: catalogue, error, isLoading, refetch } = useMarketplaceCatalog();

  // It may have been removed elsewhere.
  const selected = marketplaces.find(({ name }) => name === selectedName);
  const name = selected?.name;
  // Serves errors and entries alike, as both carry the name of their marketplace.
  const isShown = ({ marketplace }: { marketplace: string }) => !name || marketplace === name;
  // The settings take part because installed servers are read from their MCP configuration.
  // Filtering is done outside the memo, so choosing another marketplace does not build the list
  // again.
  const entries = useMemo(
    () =>
      listCatalogueEntries(catalogue?.entries ?? [], flattenMcpConfig(settings?.mcp_config ?? {})),
    [catalogue, settings],
  );

  return (
    <>
      <MarketplacePageHeader onAdd={() => setIsAdding(true)} />
      <MarketplacePickerBar
        marketplaces={marketplaces}
        selected={selected}
        onSelect={setSelectedName}
      />
      <CatalogueErrors errors={(catalogue?.errors ?? []).filter(isShown)} />
      {error && (
        <MarketplaceLoadError
          testId="marketplace-catalog-load-error"
          error={error}
          onRetry={refetch}
        />
      )}
      {isLoading && <MarketplaceLoading testId="marketplace-catalog-loading" />}
      {catalogue && (
        <InstallableCatalogue
          // Another marketplace is searched anew.
          key={name}
          marketplaces={marketplaces}
          entries={entries.filter(isShown)}
        />
      )}
      {isAdding && (
        <AddMarketplaceModal
          onClose={() => setIsAdding(false)}
          onAdded={(added) => {
            // If the list does not hold the new marketplace yet, `selected` stays undefined and
            // everything is shown until it does.
            setSelectedName(added.name);
            setIsAdding(false);
          }}
        />
      )}
    </>
  );
}
