import type { MarketplaceCatalogEntry } from "@velquin/agent-server-client";
import { isMcpCatalogEntry } from "#/utils/extensions/is-mcp-catalog-entry.ts";
import { findInstalledEntryMatch } from "#/utils/extensions/match-mcp-server.ts";
import type { InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";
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

export const isInstalledServer = (
  { kind, manifest }: MarketplaceCatalogEntry,
  servers: readonly InstalledMcpServer[],
): boolean =>
  kind === "mcp" &&
  isMcpCatalogEntry(manifest) &&
  findInstalledEntryMatch(manifest, servers) !== undefined;

/** What marketplaces hold that can be used here. */
export const listCatalogueEntries = (
  entries: readonly MarketplaceCatalogEntry[],
  servers: readonly InstalledMcpServer[],
) =>
  entries.filter(isOffered).map((entry): CatalogueEntry => ({
    ...entry,
    installed:
      entry.install_state === null
        ? null
        : // The agent server may not recognise one at an address of the user's own.
          entry.install_state === "installed" || isInstalledServer(entry, servers),
  }));
