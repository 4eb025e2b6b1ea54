/*
 * Loads the plugin catalog, narrows it by a search text and shows the matches as cards to toggle.
 * The search text lives here, while the selection belongs to the parent, which gets a new array
 * from `togglePluginSelection` at each click. Either a message or the list of cards is shown,
 * never both. Plugins are compared by their reference, not by their name.
 */
import { X } from "lucide-react";
import { useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { usePluginsMarketplaceCatalog } from "#/hooks/plugins/use-plugins-marketplace-catalog.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgSearch } from "#/icons/search.tsx";
import type { LaunchPlugin } from "#/types/app-conversation.ts";
import {
  extensionModuleCardGridClassName,
  extensionModuleCardGridContainerClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import {
  formControlFieldShellClassName,
  formControlSearchInputClassName,
} from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { pluginReferenceKey } from "#/utils/extensions/plugin-reference.ts";
import { PluginPickerCard } from "./plugin-picker-card.tsx";
import { isPluginSelected, pluginMatchesQuery, togglePluginSelection } from "./plugin-selection.ts";

function PluginSearch({ query, onChange }: { query: string; onChange: (query: string) => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const inputRef = useRef<HTMLInputElement>(null);
  // Also serves as the accessible name, since the field has no visible label.
  const placeholder = t(I18nKey.PLUGINS$PICKER_SEARCH_PLACEHOLDER);
  return (
    <div className={cn(formControlFieldShellClassName, "shrink-0 px-3")}>
      <SvgSearch className="text-muted size-4 shrink-0" aria-hidden />
      <input
        ref={inputRef}
        type="text"
        value={query}
        onChange={({ target }) => onChange(target.value)}
        placeholder={placeholder}
        aria-label={placeholder}
        className={formControlSearchInputClassName}
      />
      {query && (
        <button
          type="button"
          aria-label={t(I18nKey.COMMAND_MENU$CLEAR_SEARCH_LABEL)}
          onClick={() => {
            onChange("");
            // The clear button vanishes once the query is empty, and the focus would vanish with
            // it. Moving it to the field lets the user type on.
            inputRef.current?.focus();
          }}
          className="text-muted hover:text-contrast shrink-0 cursor-pointer"
        >
          <X size={16} aria-hidden />
        </button>
      )}
    </div>
  );
}

export type PluginPickerProps = {
  selection: readonly LaunchPlugin[];
  onChange: (selection: LaunchPlugin[]) => void;
  /**
   * Locks the toggles of the cards. The search still works.
   */
  disabled?: boolean;
};

/** Lets the user choose among the plugins that the backend knows of. */
export function PluginPicker({ selection, onChange, disabled = false }: PluginPickerProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [query, setQuery] = useState("");
  const { data: catalog, isLoading, isError } = usePluginsMarketplaceCatalog();
  // Kept between renders, so that a toggle, which changes only `selection`, doesn't filter the
  // catalog again. Before the catalog is there, the list is empty.
  const found = useMemo(
    () => (catalog?.plugins ?? []).filter((plugin) => pluginMatchesQuery(plugin, query)),
    [catalog, query],
  );

  // The order counts. While loading or after a failure `found` may be empty as well, and testing
  // it first would claim that there are no plugins. The last message covers both an empty catalog
  // and a search without a match.
  function describeAbsence(): string | null {
    if (isLoading) return t(I18nKey.PLUGINS$PICKER_LOADING);
    if (isError) return t(I18nKey.PLUGINS$PICKER_ERROR);
    return found.length > 0 ? null : t(I18nKey.PLUGINS$PICKER_EMPTY);
  }
  const absence = describeAbsence();

  // The status paragraph stays mounted even without a message, because screen readers announce
  // changes more reliably in a region that already exists; `empty:hidden` takes away its space. If
  // two cards share a reference, both show as selected, and toggling either one changes both.
  return (
    <div className="flex min-h-0 flex-col gap-4">
      <PluginSearch query={query} onChange={setQuery} />
      <p role="status" className="text-muted py-8 text-center text-sm empty:hidden">
        {absence}
      </p>
      {!absence && (
        <div className={cn(extensionModuleCardGridContainerClassName, "overflow-y-auto")}>
          <ul className={extensionModuleCardGridClassName}>
            {found.map((plugin) => (
              <PluginPickerCard
                // Two names can stand for the same plugin.
                key={`${plugin.name} ${pluginReferenceKey(plugin)}`}
                plugin={plugin}
                isSelected={isPluginSelected(selection, plugin)}
                isDisabled={disabled}
                onToggle={() => onChange(togglePluginSelection(selection, plugin))}
              />
            ))}
          </ul>
        </div>
      )}
    </div>
  );
}
