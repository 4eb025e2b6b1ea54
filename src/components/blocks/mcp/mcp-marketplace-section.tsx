/*
 * Shows the catalogue entries that can be installed as MCP servers in a titled grid, filtered by a
 * search text. The candidates are picked and sorted once, and each render only filters them, so
 * results keep their order of popularity. Picking an entry goes to the caller through onSelect.
 * With ticks, the cards get checkboxes whose state the caller owns.
 */
import {
  INTEGRATION_CATALOG,
  type IntegrationCatalogEntry,
} from "@velquin/extensions/integrations";
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  extensionModuleCardGridClassName,
  extensionModuleCardGridContainerClassName,
  extensionModuleEmptyStateClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import { getMcpMarketplaceCatalog } from "#/utils/extensions/mcp-connection-options.ts";
import {
  matchesMcpCatalogQuery,
  sortMcpCatalogByPopularity,
} from "#/utils/extensions/search-mcp-catalogue.ts";
import { McpMarketplaceCard } from "./mcp-marketplace-card.tsx";

/**
 * Computed when the module loads, which is enough because the catalogue is an imported constant.
 */
const ENTRIES = sortMcpCatalogByPopularity(getMcpMarketplaceCatalog(INTEGRATION_CATALOG));

type McpMarketplaceSectionProps = {
  /** What the user searches for. */
  query?: string;
  onSelect: (entry: IntegrationCatalogEntry) => void;
  /** For callers that install several at once. */
  ticks?: {
    /**
     * Only read here, so a box changes once the caller passes a changed set. Entries that a search
     * hides stay in the set.
     */
    entryIds: ReadonlySet<string>;
    onToggle: (entry: IntegrationCatalogEntry, isTicked: boolean) => void;
  };
};

/** The services that can be installed as MCP servers, those too that are installed already. */
export function McpMarketplaceSection({ query = "", onSelect, ticks }: McpMarketplaceSectionProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Gives the heading an id that stays unique even if the section is on the page twice.
  const headingId = useId();
  const entries = ENTRIES.filter((entry) => matchesMcpCatalogQuery(entry, query));
  return (
    <section
      data-testid="mcp-marketplace-section"
      aria-labelledby={headingId}
      className={cn(extensionModuleCardGridContainerClassName, "flex flex-col gap-3")}
    >
      <h2 id={headingId} className="text-contrast text-sm font-semibold">
        {t(I18nKey.MCP$LIBRARY_TITLE)}
      </h2>
      {entries.length === 0 ? (
        <p
          data-testid="mcp-marketplace-empty"
          className={cn(extensionModuleEmptyStateClassName, "text-muted border-dashed text-sm")}
        >
          {t(I18nKey.MCP$SEARCH_EMPTY)}
        </p>
      ) : (
        <ul data-testid="mcp-marketplace-grid" className={extensionModuleCardGridClassName}>
          {entries.map((entry) => (
            <McpMarketplaceCard
              key={entry.id}
              entry={entry}
              onSelect={() => onSelect(entry)}
              tick={
                ticks && {
                  isTicked: ticks.entryIds.has(entry.id),
                  // Adds the entry to the card's report, which carries only the new state of the
                  // box.
                  onToggle: (isTicked) => ticks.onToggle(entry, isTicked),
                }
              }
            />
          ))}
        </ul>
      )}
    </section>
  );
}
