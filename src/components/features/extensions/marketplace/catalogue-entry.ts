import type { MarketplaceCatalogEntry } from "@velquin/agent-server-client";
import { isMcpCatalogEntry } from "#/utils/extensions/is-mcp-catalog-entry.ts";
import { getInstallableMcpConnectionOptions } from "#/utils/extensions/mcp-connection-options.ts";
import { ENTRY_KINDS } from "./entry-kinds.ts";

export type CatalogueEntry = MarketplaceCatalogEntry & {
  /** Null where nobody knows, or where it can't be installed at all. */
  installed: boolean | null;
};

function isOffered({ kind, manifest }: MarketplaceCatalogEntry): boolean {
  // A newer server may know other kinds.
  if (kind !== "mcp") return ENTRY_KINDS.has(kind);
  return isMcpCatalogEntry(manifest) && getInstallableMcpConnectionOptions(manifest).length > 0;
}

/** What marketplaces hold that can be used here. */
export const listCatalogueEntries = (entries: readonly MarketplaceCatalogEntry[]) =>
  entries.filter(isOffered).map((entry): CatalogueEntry => ({
    ...entry,
    installed: entry.install_state === null ? null : entry.install_state === "installed",
  }));
