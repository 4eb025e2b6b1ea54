/*
 * Lets the user search a catalogue and install from it through a dialog for each entry. Picking
 * one entry or pressing the button for the ticked ones both fill the same queue, and the dialog
 * shown is that of its first entry. Closing a dialog takes that entry off the queue, which brings
 * up the next one or none. Ticks are kept apart from the queue, so what wasn't installed is still
 * ticked afterwards.
 */
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { InstallServerModal } from "#/components/blocks/mcp/install-dialog/install-server-modal.tsx";
import { McpMarketplaceSection } from "#/components/blocks/mcp/mcp-marketplace-section.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SearchInput } from "#/components/shared/inputs/search-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";

type Entries = readonly IntegrationCatalogEntry[];

/** Installs the service that the user picks, or those that are ticked, one after the other. */
export function McpCatalogue({
  isDisabled,
  onInstall,
}: {
  isDisabled: boolean;
  /**
   * Does the actual adding; its promise goes to the install dialog, which can follow the outcome.
   */
  onInstall: (server: InstalledMcpServer) => Promise<unknown>;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [query, setQuery] = useState("");
  // Whole entries rather than ids, since they become the queue as they are, in the order in which
  // they were ticked.
  const [selected, setSelected] = useState<Entries>([]);
  // With A and B ticked this becomes A, B. Closing the dialog of A leaves B, and closing that one
  // leaves nothing, so no dialog is shown.
  const [queue, setQueue] = useState<Entries>([]);
  // Undefined for an empty queue. The entry's id is the key of the dialog, so the next entry
  // starts with a fresh one instead of the values typed for the last.
  const [next] = queue;
  // Serves both the untick and a successful install. Success only removes the tick; it is closing
  // that moves the queue on.
  const deselect = ({ id }: IntegrationCatalogEntry) =>
    setSelected((earlier) => earlier.filter((entry) => entry.id !== id));
  return (
    <>
      <SearchInput
        value={query}
        onChange={setQuery}
        placeholderKey={I18nKey.MCP$SEARCH_PLACEHOLDER}
        className="flex-none"
      />
      <div className="border-border custom-scrollbar max-h-96 overflow-y-auto rounded-xl border p-3">
        <McpMarketplaceSection
          query={query}
          onSelect={(entry) => {
            // Replaces the queue with this one entry and leaves the ticks alone. The section has
            // no disabled state here, so the check is made on the pick.
            if (!isDisabled) setQueue([entry]);
          }}
          ticks={{
            entryIds: new Set(selected.map(({ id }) => id)),
            onToggle: (entry, isTicked) =>
              isTicked ? setSelected([...selected, entry]) : deselect(entry),
          }}
        />
      </div>
      <BrandButton
        type="button"
        variant="primary"
        testId="install-chosen"
        isDisabled={isDisabled || selected.length === 0}
        onClick={() => setQueue(selected)}
        className="self-end"
      >
        {`${t(I18nKey.CHAT$CONVERSATION_CONFIGURATION_ADD_MCP)} (${selected.length})`}
      </BrandButton>
      {next && (
        <InstallServerModal
          key={next.id}
          entry={next}
          onInstall={onInstall}
          onSuccess={deselect}
          onClose={() => setQueue(queue.slice(1))}
        />
      )}
    </>
  );
}
