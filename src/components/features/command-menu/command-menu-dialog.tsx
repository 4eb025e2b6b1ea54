/*
 * Draws the command menu as a modal dialog, with a search field above a grouped list of pages and
 * actions. The items are narrowed by the query into results, and a single index into results says
 * which option is selected. Arrow keys and the mouse move that index; Enter or a click goes
 * through run, which closes the menu and then navigates or performs the action. The focus can stay
 * in the field meanwhile, because aria-activedescendant names the selected option.
 */
import { X } from "lucide-react";
import { type KeyboardEvent, useCallback, useEffect, useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { AppearancePortal } from "#/components/shared/appearance-portal.tsx";
import { useModalFocus } from "#/components/shared/modals/use-modal-focus.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useUnifiedAgentProfilesAvailable } from "#/hooks/agent-profiles/use-agent-profiles-available.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useConversationProjectAction } from "#/hooks/projects/use-turn-into-project.ts";
import { PHONE_LAYOUT_MAX_WIDTH, useBreakpoint } from "#/hooks/page/use-breakpoint.ts";
import { useCloseOnEscape } from "#/hooks/page/use-close-on-escape.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgSearch } from "#/icons/search.tsx";
import { useCommandMenuStore } from "#/stores/command-menu-store.ts";
import { useSidebarStore } from "#/stores/sidebar-store.ts";
import { commandMenuShortcutLabelKey } from "#/utils/browser/command-menu-shortcut.ts";
import {
  buildCommandMenuItems,
  COMMAND_MENU_GROUPS,
  type CommandMenuItem,
  matchesCommandMenuQuery,
} from "./command-menu-items.ts";
import { CommandMenuOption, commandMenuOptionId } from "./command-menu-option.tsx";

/**
 * Ties the field to its list through aria-controls, so both must use this same id.
 */
const RESULTS_ID = "command-menu-results";

function useCommandMenuItems(): CommandMenuItem[] {
  const { kind: backendKind } = useActiveBackend().backend;
  const agentProfilesAvailable = useUnifiedAgentProfilesAvailable();
  const includeDesktopSidebarToggle = !useBreakpoint(PHONE_LAYOUT_MAX_WIDTH);
  const toggleSidebar = useSidebarStore((sidebar) => sidebar.toggleCollapsed);
  const { data: record } = useConversationRecord();
  const turnIntoProject = useConversationProjectAction(record);
  // Keeps the same item objects between renders while the inputs stay the same. The memoized
  // options compare their item by identity, so building new objects on each key press would draw
  // all of them again.
  return useMemo(
    () =>
      buildCommandMenuItems({
        backendKind,
        isLockedToCloud: getLockedCloudHost() !== null,
        agentProfilesAvailable,
        includeDesktopSidebarToggle,
        toggleSidebar,
        turnIntoProject,
      }),
    [
      backendKind,
      agentProfilesAvailable,
      includeDesktopSidebarToggle,
      toggleSidebar,
      turnIntoProject,
    ],
  );
}

export function CommandMenuDialog() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const close = useCommandMenuStore((menu) => menu.close);
  const { rootRef, ...focusHandlers } = useModalFocus({ elevated: true });
  useCloseOnEscape(true, close);

  const items = useCommandMenuItems();
  const searchRef = useRef<HTMLInputElement>(null);
  const [query, setQuery] = useState("");
  // Filtering keeps the order of items. The translation function is a dependency because the query
  // is compared with translated texts, so another language can give other results.
  const results = useMemo(
    () => items.filter((item) => matchesCommandMenuQuery(item, query, t)),
    [items, query, t],
  );

  // A place in results and not an item: when the query changes, the place stays and whichever item
  // now stands there becomes the selected one.
  const [selectedIndex, setSelectedIndex] = useState(0);
  // Brings the index back into the list after it has shrunk: with 3 results, 5 becomes 2. With no
  // results it becomes -1, so selected is undefined and the message for an empty search shows.
  // Once there are results again, -1 is raised to 0 and the first one is selected.
  const nearestIndex = Math.min(Math.max(selectedIndex, 0), results.length - 1);
  // Setting state while rendering makes React render again at once, before the options are drawn
  // with an outdated index. The comparison ends this after one round, since a value that is
  // already within the limits stays as it is.
  if (nearestIndex !== selectedIndex) setSelectedIndex(nearestIndex);
  const selected = results[nearestIndex];
  const selectedId = selected && commandMenuOptionId(selected);
  // The number of results is a dependency because the same option can stay selected while the list
  // around it grows or shrinks and moves it out of view.
  useEffect(() => {
    if (selectedId) document.getElementById(selectedId)?.scrollIntoView({ block: "nearest" });
  }, [selectedId, results.length]);

  const run = useCallback(
    (item: CommandMenuItem) => {
      // Closing comes first, so the menu has been told to close even if the action throws. Only
      // pages have a "to", which is how the two kinds are told apart.
      close();
      if ("to" in item) navigate(item.to);
      else item.perform();
    },
    [close, navigate],
  );

  function handleKeyDown(event: KeyboardEvent) {
    // Enter may also end the writing of a word.
    if (event.nativeEvent.isComposing) return;
    // Other keys give undefined here and are left to the field, so typing works as usual.
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!step && event.key !== "Enter") return;
    // Without this the arrow keys would also move the caret to the start or end of the text. It
    // applies even when nothing is found.
    event.preventDefault();
    // Past this point there is at least one result, so the remainder below never divides by zero.
    if (!selected) return;
    // Wraps around at both ends. With 5 results, up from 0 gives (0 - 1 + 5) % 5 = 4, and down
    // from 4 gives (4 + 1 + 5) % 5 = 0. The length is added because a remainder in JavaScript
    // keeps the minus sign.
    if (step) setSelectedIndex((nearestIndex + step + results.length) % results.length);
    else run(selected);
  }

  return (
    <AppearancePortal>
      <div
        {...focusHandlers}
        ref={rootRef}
        role="dialog"
        aria-modal="true"
        aria-label={t(I18nKey.COMMAND_MENU$ARIA_LABEL)}
        data-testid="command-menu"
        tabIndex={-1}
        className="fixed inset-0 z-70 flex items-start justify-center px-3 pt-[max(1rem,12dvh)] outline-none"
      >
        <button
          type="button"
          tabIndex={-1}
          aria-label={t(I18nKey.COMMAND_MENU$CLOSE_LABEL)}
          onClick={close}
          className="absolute inset-0 cursor-default bg-black/60"
        />
        <div className="border-border bg-base-secondary relative flex max-h-[min(30rem,76dvh)] w-full max-w-160 flex-col overflow-hidden rounded-xl border shadow-2xl">
          <div className="border-border-subtle flex h-13 shrink-0 items-center gap-3 border-b px-4">
            <SvgSearch className="text-muted size-4.5 shrink-0" aria-hidden />
            <input
              ref={searchRef}
              id="command-menu-search"
              type="text"
              role="combobox"
              aria-expanded="true"
              aria-autocomplete="list"
              aria-controls={RESULTS_ID}
              aria-activedescendant={selectedId}
              aria-label={t(I18nKey.COMMAND_MENU$SEARCH_LABEL)}
              placeholder={t(I18nKey.COMMAND_MENU$PLACEHOLDER)}
              autoComplete="off"
              spellCheck={false}
              value={query}
              onChange={(event) => setQuery(event.target.value)}
              onKeyDown={handleKeyDown}
              className="text-contrast placeholder:text-tertiary-alt h-full min-w-0 flex-1 bg-transparent text-base outline-none"
            />
            {query && (
              <button
                type="button"
                aria-label={t(I18nKey.COMMAND_MENU$CLEAR_SEARCH_LABEL)}
                onClick={() => {
                  setQuery("");
                  // The button goes away together with the query, and the focus would be lost with
                  // it.
                  searchRef.current?.focus();
                }}
                className="text-muted hover:bg-interactive-hover hover:text-contrast flex size-7 shrink-0 cursor-pointer items-center justify-center rounded-md"
              >
                <X className="size-4" aria-hidden />
              </button>
            )}
            <kbd
              aria-hidden
              className="border-border-subtle text-muted shrink-0 rounded border px-1.5 py-0.5 font-sans text-xs max-md:hidden"
            >
              {t(commandMenuShortcutLabelKey())}
            </kbd>
          </div>
          <div
            id={RESULTS_ID}
            role="listbox"
            aria-label={t(I18nKey.COMMAND_MENU$ARIA_LABEL)}
            className="custom-scrollbar flex min-h-0 flex-col gap-2 overflow-y-auto overscroll-contain p-2 empty:hidden"
          >
            {COMMAND_MENU_GROUPS.map(({ group, labelKey }) => {
              // The groups are drawn in the order of COMMAND_MENU_GROUPS, while the arrow keys
              // follow results. The two agree only because the items are built group by group.
              // Each option gets its place in results, not in its group, since that is what the
              // selection counts in.
              const members = results.filter((item) => item.group === group);
              // No heading is drawn for a group without matches. If no group has any, the list has
              // no children and its "empty:hidden" class takes it off the screen.
              if (!members.length) return null;
              return (
                <div key={group} role="group" aria-label={t(labelKey)}>
                  <div aria-hidden className="text-muted px-2 py-1.5 text-xs font-medium">
                    {t(labelKey)}
                  </div>
                  {members.map((item) => (
                    <CommandMenuOption
                      key={item.id}
                      item={item}
                      index={results.indexOf(item)}
                      isSelected={item === selected}
                      onSelect={setSelectedIndex}
                      onRun={run}
                    />
                  ))}
                </div>
              );
            })}
          </div>
          <div role="status">
            {!selected && (
              <div className="flex flex-col items-center gap-1 px-4 py-10 text-center text-sm">
                <SvgSearch className="text-muted mb-2 size-5" aria-hidden />
                <span className="text-contrast">{t(I18nKey.COMMAND_MENU$NO_RESULTS_TITLE)}</span>
                <span className="text-muted">{t(I18nKey.COMMAND_MENU$NO_RESULTS_DESCRIPTION)}</span>
              </div>
            )}
          </div>
          <div className="border-border-subtle text-muted shrink-0 border-t px-4 py-2 text-xs">
            {t(I18nKey.COMMAND_MENU$FOOTER_HINT)}
          </div>
        </div>
      </div>
    </AppearancePortal>
  );
}
