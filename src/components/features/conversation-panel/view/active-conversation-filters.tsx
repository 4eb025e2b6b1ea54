/*
 * Draws a chip for each selected tag facet and automation name, with a button behind them that
 * clears the selections. The component keeps no state: it reads both lists from the preferences
 * store, and each press calls a store action.
 */
import { Tag, Wrench, X } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationPanelPreferences } from "#/stores/conversation-panel-preferences.ts";
import { formatTagFacetLabel } from "../grouping/tag-facets.ts";
import { formatAutomationName } from "./format-automation-name.ts";
import type { MenuIcon } from "./layout-menu-item.tsx";

/**
 * The icon is optional because the line already begins with a tag icon: tag chips go without one,
 * and automation chips carry a wrench to be told apart.
 */
type FilterChipProps = { icon?: MenuIcon; label: string; onRemove: () => void };

/**
 * The whole chip is the button. Its icons are hidden from screen readers, so the label alone names
 * it, and the title shows a label that was cut. The prop is renamed to Icon because JSX takes a
 * lowercase name for an HTML element.
 */
function FilterChip({ icon: Icon, label, onRemove }: FilterChipProps) {
  return (
    <button
      type="button"
      title={label}
      onClick={onRemove}
      className="bg-contrast/10 text-text-secondary hover:bg-contrast/15 hover:text-contrast flex h-6 max-w-full min-w-0 cursor-pointer items-center gap-1 rounded-full px-2 text-xs pointer-coarse:h-9"
    >
      {Icon && <Icon className="size-3 shrink-0" aria-hidden />}
      <span dir="auto" className="truncate">
        {label}
      </span>
      <X className="size-3 shrink-0" aria-hidden />
    </button>
  );
}

/** What the list is narrowed to. A press on a chip takes its filter away. */
export function ActiveConversationFilters() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const preferences = useConversationPanelPreferences();
  // A chip exists only for a selected value, so the toggle actions below serve as removal. They
  // get the raw facet or name, not the formatted label.
  const { selectedTagFacets, selectedAutomationNames } = preferences;
  // One filter of either kind is enough for the line; with none, the clear button goes too.
  if (!selectedTagFacets.length && !selectedAutomationNames.length) return null;
  return (
    <div
      data-testid="active-conversation-filters"
      className="flex min-w-0 items-start gap-1.5 px-2 py-1"
    >
      <Tag className="text-muted mt-1.5 size-3 shrink-0 pointer-coarse:mt-3" aria-hidden />
      <div className="flex min-w-0 flex-1 flex-wrap items-center gap-1">
        {selectedTagFacets.map((facet) => (
          <FilterChip
            key={facet}
            label={formatTagFacetLabel(facet, t)}
            onRemove={() => preferences.toggleTagFacet(facet)}
          />
        ))}
        {selectedAutomationNames.map((name) => (
          <FilterChip
            key={name}
            icon={Wrench}
            label={formatAutomationName(name, t)}
            onRemove={() => preferences.toggleAutomationName(name)}
          />
        ))}
        <button
          type="button"
          onClick={preferences.clearFilterSelections}
          className="text-muted hover:text-contrast h-6 cursor-pointer px-1 text-xs pointer-coarse:h-9"
        >
          {t(I18nKey.CONVERSATION_PANEL$CLEAR_FILTERS)}
        </button>
      </div>
    </div>
  );
}
