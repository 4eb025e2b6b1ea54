/*
 * Draws the opened menu: layout presets, tag filters, the way to the advanced options and, if the
 * caller allows it, "Delete all". Choices are written to the preferences store, and the ticks are
 * read back from it on the next render. Whether the menu is open and the tags are unfolded is up
 * to the parent, which is told through callbacks. Presets, options and deletion close the menu,
 * whereas ticking tags leaves it open for more.
 */
import { SlidersHorizontal, Tag } from "lucide-react";
import { type CSSProperties, type RefObject, useEffect } from "react";
import { useTranslation } from "react-i18next";
import { Separator } from "#/components/shared/menu/separator.tsx";
import { useClickOutsideElement } from "#/hooks/page/use-click-outside-element.ts";
import { useCloseOnEscape } from "#/hooks/page/use-close-on-escape.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgUDelete } from "#/icons/u-delete.tsx";
import { useConversationPanelPreferences } from "#/stores/conversation-panel-preferences.ts";
import { dropdownListClassName } from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";
import type { BackendKind } from "../types.ts";
import { formatTagFacetLabel } from "../grouping/tag-facets.ts";
import { LayoutMenuItem } from "./layout-menu-item.tsx";
import { CONVERSATION_LAYOUT_PRESETS, findActiveLayoutPreset } from "./layout-presets.ts";
import { MenuSection } from "./menu-section.tsx";
import { moveThroughMenu } from "./move-through-menu.ts";

export type LayoutsMenuChoices = {
  backendKind: BackendKind;
  tagFacets: string[];
  /**
   * At 0 "Delete all" is disabled, and the arrow keys pass it by.
   */
  totalConversationsCount: number;
  /** Missing where not all can be deleted at once. */
  onRequestDeleteAll?: () => void;
};

type LayoutsMenuProps = LayoutsMenuChoices & {
  /** The button that opens it. */
  toggleRef: RefObject<HTMLButtonElement | null>;
  /**
   * In pixels of the viewport, as the menu is positioned as fixed.
   */
  position: { top: number; left: number; width: number };
  areTagsShown: boolean;
  onToggleTags: () => void;
  onOpenOptions: () => void;
  onClose: () => void;
};

/**
 * Expects to be mounted only while the menu is open: it takes the focus on mounting and has no
 * open state of its own.
 */
export function LayoutsMenu({
  backendKind,
  tagFacets,
  totalConversationsCount,
  onRequestDeleteAll,
  toggleRef,
  position,
  areTagsShown,
  onToggleTags,
  onOpenOptions,
  onClose,
}: LayoutsMenuProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const preferences = useConversationPanelPreferences();
  // Undefined when the settings fit no preset. Then no preset is ticked, and the entry for the
  // options says that the layout is custom.
  const activePreset = findActiveLayoutPreset(preferences);
  const menuRef = useClickOutsideElement<HTMLDivElement>(close, toggleRef);
  useCloseOnEscape(true, close);
  // Focuses the first preset. The key handler sits on the menu's element, so the arrow keys work
  // only while the focus is inside.
  useEffect(() => menuRef.current?.querySelector("button")?.focus(), [menuRef]);

  // The common way out for Escape, Tab, a press outside and the items that close the menu. The
  // focus has to be looked at before onClose, because removing the menu takes the focused item
  // with it. If the focus is in the menu or nowhere, the toggle gets it, so that keyboard users go
  // on from where they started.
  function close() {
    const focused = document.activeElement;
    // Unless a press beside the menu has given it to something else.
    if (focused === document.body || menuRef.current?.contains(focused)) toggleRef.current?.focus();
    onClose();
  }

  const optionsLabel = t(I18nKey.CONVERSATION_PANEL$ADVANCED_OPTIONS);
  const customLabel = t(I18nKey.CONVERSATION_PANEL$ADVANCED_OPTIONS_CUSTOM);
  // Also limits the height, so that a long menu scrolls and ends 8px above the lower edge: with
  // top at 120 in a window 800 high, it gets at most 672px.
  const { top } = position;
  return (
    <div
      ref={menuRef}
      role="menu"
      aria-label={t(I18nKey.CONVERSATION_PANEL$LAYOUTS_HEADING)}
      data-testid="conversation-layouts-menu"
      tabIndex={-1}
      onKeyDown={(event) => {
        moveThroughMenu(event);
        if (event.key !== "Tab") return;
        // By the time the browser acts on Tab, close has focused the toggle, and the default step
        // would carry the focus one control further.
        event.preventDefault();
        close();
      }}
      style={{ ...position, maxHeight: `calc(100dvh - ${top + 8}px)` } satisfies CSSProperties}
      className={cn(
        dropdownListClassName,
        "custom-scrollbar border-border-subtle bg-tertiary fixed z-50 overflow-y-auto overscroll-contain rounded-md border p-1 shadow-lg outline-none",
      )}
    >
      <MenuSection caption={t(I18nKey.CONVERSATION_PANEL$LAYOUTS_HEADING)}>
        {CONVERSATION_LAYOUT_PRESETS.map((preset) => (
          <LayoutMenuItem
            key={preset.id}
            icon={preset.icon}
            label={t(preset.getLabelKey(backendKind))}
            selected={preset === activePreset}
            onSelect={() => {
              preferences.applyLayoutSettings(preset.settings);
              close();
            }}
          />
        ))}
      </MenuSection>
      <Separator inset="menu" />
      <LayoutMenuItem
        icon={Tag}
        label={t(I18nKey.CONVERSATION_PANEL$TAG_FILTERS)}
        aria-expanded={areTagsShown}
        onSelect={onToggleTags}
      />
      {areTagsShown && (
        <div
          role="group"
          aria-label={t(I18nKey.CONVERSATION_PANEL$TAG_FILTERS)}
          className={cn(dropdownListClassName, "ps-4")}
        >
          {tagFacets.map((facet) => (
            <LayoutMenuItem
              key={facet}
              variant="check"
              icon={Tag}
              label={formatTagFacetLabel(facet, t)}
              selected={preferences.selectedTagFacets.includes(facet)}
              onSelect={() => preferences.toggleTagFacet(facet)}
            />
          ))}
          {tagFacets.length === 0 && (
            <div role="presentation" className="text-muted px-2 py-1.5 text-sm">
              {t(I18nKey.CONVERSATION_PANEL$NO_VISIBLE_TAGS)}
            </div>
          )}
        </div>
      )}
      <Separator inset="menu" />
      <LayoutMenuItem
        icon={SlidersHorizontal}
        label={activePreset ? optionsLabel : `${optionsLabel} · ${customLabel}`}
        onSelect={() => {
          // Puts the focus back on the toggle at once, so it isn't on a vanishing item when the
          // dialog mounts.
          close();
          onOpenOptions();
        }}
      />
      {onRequestDeleteAll && (
        <>
          <Separator inset="menu" />
          <LayoutMenuItem
            icon={SvgUDelete}
            label={t(I18nKey.CONVERSATION$DELETE_ALL).replace(/^./u, (first) =>
              first.toLocaleUpperCase(),
            )}
            isDestructive
            disabled={totalConversationsCount === 0}
            onSelect={() => {
              close();
              onRequestDeleteAll();
            }}
          />
        </>
      )}
    </div>
  );
}
