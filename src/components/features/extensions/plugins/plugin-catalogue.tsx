/*
 * Lets the user search and filter the plugins and open the details of one. The toolbar sets the
 * search and the filter, from which the shown cards are worked out, deferred so that typing stays
 * quick. A card reports only its name; the row behind that name is looked up anew on each render
 * and handed to the modal.
 */
import { useCallback, useDeferredValue, useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { LongList } from "#/components/shared/long-list.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  extensionModuleCardGridClassName,
  extensionModuleCardGridContainerClassName,
  extensionModuleEmptyStateClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import { PluginDetailModal } from "./plugin-detail-modal.tsx";
import { PluginRowCard } from "./plugin-row-card.tsx";
import { filterPluginRows, type PluginRow } from "./plugin-rows.ts";
import { type PluginFilter, PluginsToolbar } from "./plugins-toolbar.tsx";

/**
 * Names can serve as keys because buildPluginRows lists each name once.
 */
const getName = ({ name }: PluginRow) => name;

/** The plugins to choose from, each with its details behind it. */
export function PluginCatalogue({ rows }: { rows: PluginRow[] }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [search, setSearch] = useState("");
  const [filter, setFilter] = useState<PluginFilter>("all");
  // The name is kept instead of the row, so that open details follow the data: after an
  // installation the same name leads to a row with another status.
  const [openName, setOpenName] = useState<string | null>(null);
  // Cards take longer to draw than the user to type.
  const found = useDeferredValue(
    useMemo(() => filterPluginRows(rows, filter, search), [rows, filter, search]),
  );
  // State setters never change, so the callback needs no dependencies and stays the same function
  // from render to render.
  const renderCard = useCallback(
    (row: PluginRow) => <PluginRowCard plugin={row} onOpen={() => setOpenName(row.name)} />,
    [],
  );
  // Searched in all rows, not in the found ones, or a plugin that stops matching the filter would
  // close its own details.
  const open = rows.find(({ name }) => name === openName);
  // Else its details would come back with it.
  if (openName !== null && !open) setOpenName(null);

  // The status paragraph stays mounted and only its text comes and goes, as screen readers
  // announce changes within a live region more reliably than a new one. While empty it is hidden
  // by its class.
  return (
    <>
      <PluginsToolbar
        search={search}
        onSearchChange={setSearch}
        filter={filter}
        onFilterChange={setFilter}
      />
      <p
        role="status"
        data-testid="plugins-no-match"
        className={cn(extensionModuleEmptyStateClassName, "text-muted text-sm empty:hidden")}
      >
        {found.length === 0 && t(I18nKey.SETTINGS$PLUGINS_NO_MATCH)}
      </p>
      <div className={extensionModuleCardGridContainerClassName}>
        <LongList
          items={found}
          getKey={getName}
          renderItem={renderCard}
          // Two of them side by side.
          estimatedItemHeight={70}
          className={extensionModuleCardGridClassName}
        />
      </div>
      {open && <PluginDetailModal plugin={open} onClose={() => setOpenName(null)} />}
    </>
  );
}
