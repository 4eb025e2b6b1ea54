/*
 * Draws a search field and a row of pill buttons, one for each entry of a fixed table of filters.
 * It keeps no state: the search text and the chosen filter come in as props and changes go out
 * through callbacks, so the parent has to pass the new value back before the display follows.
 */
import { useTranslation } from "react-i18next";
import { SearchInput } from "#/components/shared/inputs/search-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { pillToggleClassName } from "#/utils/classes/pill-toggle-classes.ts";
import type { PluginStatus } from "./plugin-rows.ts";

/**
 * The buttons appear in this order. `as const` keeps the literal values, and `satisfies` checks
 * them without widening them. The compiler doesn't ask for a status that is absent here: a new one
 * needs its own entry to get a button.
 */
const FILTERS = [
  ["all", I18nKey.SETTINGS$PLUGINS_FILTER_ALL],
  ["installed", I18nKey.SETTINGS$PLUGINS_FILTER_INSTALLED],
  ["available", I18nKey.SETTINGS$PLUGINS_FILTER_AVAILABLE],
  ["local", I18nKey.SETTINGS$PLUGINS_FILTER_LOCAL],
] as const satisfies [PluginStatus | "all", I18nKey][];

/**
 * The first item of each pair: "all", "installed", "available" or "local".
 */
export type PluginFilter = (typeof FILTERS)[number][0];

type PluginsToolbarProps = {
  search: string;
  onSearchChange: (search: string) => void;
  filter: PluginFilter;
  onFilterChange: (filter: PluginFilter) => void;
};

/** Narrows the list of plugins. */
export function PluginsToolbar({
  search,
  onSearchChange,
  filter,
  onFilterChange,
}: PluginsToolbarProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div data-testid="plugins-toolbar" className="flex flex-wrap items-center gap-3">
      <SearchInput
        testId="plugins-search"
        value={search}
        onChange={onSearchChange}
        placeholderKey={I18nKey.SETTINGS$PLUGINS_SEARCH_PLACEHOLDER}
        clearLabelKey={I18nKey.MCP$SEARCH_CLEAR}
        className="basis-64"
      />
      <div
        role="group"
        aria-label={t(I18nKey.SETTINGS$SKILLS_FILTERS_BUTTON)}
        data-testid="plugins-status-filter"
        className="flex flex-wrap gap-1.5"
      >
        {FILTERS.map(([value, label]) => (
          <button
            key={value}
            type="button"
            data-testid={`plugins-filter-${value}`}
            aria-pressed={value === filter}
            onClick={() => onFilterChange(value)}
            className={pillToggleClassName(value === filter)}
          >
            {t(label)}
          </button>
        ))}
      </div>
    </div>
  );
}
