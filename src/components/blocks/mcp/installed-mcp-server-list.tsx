/*
 * Lists the installed MCP servers as a grid of cards, narrowed by a search text. Each server is
 * matched with its catalogue entry, the pairs are filtered by the query, and the rest are drawn in
 * their given order. Having no servers and finding none lead to two different messages.
 */
import { INTEGRATION_CATALOG } from "@velquin/extensions/integrations";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  extensionModuleCardGridClassName,
  extensionModuleCardGridContainerClassName,
  extensionModuleEmptyStateClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import { findCatalogEntryForServer } from "#/utils/extensions/match-mcp-server.ts";
import type { InstalledMcpServer, OnMcpServerRenamed } from "#/utils/extensions/mcp-config.ts";
import { matchesInstalledMcpServerQuery } from "#/utils/extensions/search-mcp-catalogue.ts";
import { InstalledMcpServerCard } from "./installed-mcp-server-card.tsx";

type InstalledMcpServerListProps = {
  servers: readonly InstalledMcpServer[];
  /** What the user searches for. */
  query?: string;
  /**
   * Gets the whole server, while the card's own onEdit takes no argument; the closure in the list
   * below joins the two.
   */
  onEdit: (server: InstalledMcpServer) => void;
  onRenamed?: OnMcpServerRenamed;
};

export function InstalledMcpServerList({
  servers,
  query = "",
  onEdit,
  onRenamed,
}: InstalledMcpServerListProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Pairing comes before filtering because the search looks at both halves, and the card needs the
  // entry again.
  const found = servers
    .map((server) => ({ server, entry: findCatalogEntryForServer(server, INTEGRATION_CATALOG) }))
    .filter(({ server, entry }) => matchesInstalledMcpServerQuery(server, entry, query));
  // This must come before the check of found, which is empty in this case too. With three servers
  // and a query that matches none, this branch is skipped and the search message appears instead.
  if (servers.length === 0) {
    return (
      <div
        data-testid="mcp-installed-empty"
        className={cn(extensionModuleEmptyStateClassName, "text-muted flex flex-col gap-1 text-sm")}
      >
        <p className="text-contrast">{t(I18nKey.MCP$INSTALLED_EMPTY_TITLE)}</p>
        <p>{t(I18nKey.MCP$INSTALLED_EMPTY_HINT)}</p>
      </div>
    );
  }
  if (found.length === 0) {
    return (
      <p
        data-testid="mcp-installed-empty-search"
        className={cn(extensionModuleEmptyStateClassName, "text-muted text-sm")}
      >
        {t(I18nKey.MCP$SEARCH_EMPTY)}
      </p>
    );
  }
  return (
    <div className={extensionModuleCardGridContainerClassName}>
      <ul data-testid="mcp-installed-list" className={extensionModuleCardGridClassName}>
        {found.map(({ server, entry }) => (
          <InstalledMcpServerCard
            key={server.id}
            server={server}
            entry={entry}
            onEdit={() => onEdit(server)}
            onRenamed={onRenamed}
          />
        ))}
      </ul>
    </div>
  );
}
