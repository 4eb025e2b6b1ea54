/*
 * Renders the menu behind the three-dots button, with one row for each tab it is given. A row has
 * two actions: opening the tab, which also closes the menu, and pinning or unpinning it, which
 * leaves the menu open. Pins are kept in the conversation's local state as a list of unpinned
 * tabs. Unpinning the active tab also moves the selection on, so that the tab really leaves the
 * bar.
 */
import { Popover } from "@base-ui/react/popover";
import { Pin, PinOff } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { PopoverSurface } from "#/components/shared/popover-surface.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useEscapeBoundary } from "#/hooks/page/use-close-on-escape.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { useConversationLocalState } from "#/hooks/use-conversation-local-state.ts";
import { useSelectConversationTab } from "#/hooks/use-select-conversation-tab.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgThreeDotsVertical } from "#/icons/three-dots-vertical.tsx";
import {
  contextMenuItemClassName,
  dropdownListClassName,
} from "#/utils/classes/dropdown-classes.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { isSandboxUnavailable } from "#/utils/conversations/sandbox-status.ts";
import type { ConversationTab } from "#/utils/conversations/conversation-local-storage.ts";
import { CONVERSATION_TAB_ICONS, CONVERSATION_TAB_LABEL_KEYS } from "./panel-tabs.ts";

/** Which tabs stand on the bar while another one is selected. */
function useTabPins(tabs: readonly ConversationTab[]) {
  const { conversationId } = useConversationId();
  const { state, setUnpinnedTabs } = useConversationLocalState(conversationId);
  const { isTabActive, onTabChange } = useSelectConversationTab();
  const { unpinnedTabs } = state;

  // Pinning only takes the tab off the list and leaves the selection alone. Unpinning may select
  // another tab as well.
  function togglePin(tab: ConversationTab) {
    if (unpinnedTabs.includes(tab)) {
      setUnpinnedTabs(unpinnedTabs.filter((other) => other !== tab));
      return;
    }
    // The new list is built first because unpinnedTabs keeps this render's value even after the
    // setter has run. The search for a successor has to see the tab as unpinned already, or it
    // could pick the very tab that is going.
    const unpinned = [...unpinnedTabs, tab];
    setUnpinnedTabs(unpinned);
    // The selected tab would stay on the bar, as if nothing had happened.
    const successor = tabs.find((other) => !unpinned.includes(other));
    // The successor is the first pinned tab in the order of the menu, not of the bar. If tasklist
    // and project are unpinned and the active files tab follows them, planner is selected. When no
    // pinned tab is left there is no successor, and the selection stays.
    if (successor && isTabActive(tab)) onTabChange(successor);
  }
  // Since the list names the unpinned tabs, a tab that it does not mention counts as pinned.
  return { isPinned: (tab: ConversationTab) => !unpinnedTabs.includes(tab), togglePin };
}

type TabRowProps = {
  tab: ConversationTab;
  isPinned: boolean;
  /**
   * Blocks both buttons of the row, and moves the tooltip from the pin button to the whole row,
   * where it gives the reason.
   */
  isDisabled: boolean;
  onOpen: () => void;
  onTogglePin: () => void;
};

function TabRow({ tab, isPinned, isDisabled, onOpen, onTogglePin }: TabRowProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const Icon = CONVERSATION_TAB_ICONS[tab];
  // The icon shows the present state, while the label names what a click will do: a pinned tab has
  // the Pin icon and the text for unpinning.
  const PinIcon = isPinned ? Pin : PinOff;
  const pinLabel = t(isPinned ? I18nKey.CONVERSATION$UNPIN_TAB : I18nKey.CONVERSATION$PIN_TAB);
  const label = t(CONVERSATION_TAB_LABEL_KEYS[tab]);
  return (
    <li
      title={isDisabled ? t(I18nKey.CONVERSATION$UNAVAILABLE_FOR_ARCHIVES) : undefined}
      className="flex items-center gap-0.5"
    >
      <button
        type="button"
        disabled={isDisabled}
        onClick={onOpen}
        className={cn(contextMenuItemClassName, "min-w-0 flex-1")}
      >
        <Icon className="text-muted size-4 shrink-0" aria-hidden />
        <span className="truncate">{label}</span>
      </button>
      <button
        type="button"
        disabled={isDisabled}
        aria-pressed={isPinned}
        aria-label={`${pinLabel}: ${label}`}
        title={isDisabled ? undefined : pinLabel}
        onClick={onTogglePin}
        className={cn(
          formControlMutedIconButtonClassName,
          "size-8 shrink-0 rounded-md disabled:cursor-not-allowed disabled:opacity-50",
          isPinned && "text-contrast",
        )}
      >
        <PinIcon className="size-4" aria-hidden />
      </button>
    </li>
  );
}

/** Opens any tab, and says which ones stand on the bar. */
export function ConversationTabsMenu({ tabs }: { tabs: readonly ConversationTab[] }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The popover is controlled from here, so that opening a tab can close it.
  const [isOpen, setIsOpen] = useState(false);
  useEscapeBoundary(isOpen);
  // The sandbox status belongs to the conversation, not to a tab, so the rows are enabled or
  // disabled together.
  const { data: record } = useConversationRecord();
  const { navigateToTab } = useSelectConversationTab();
  // Gets the same list as the rows, so a successor is a tab that the menu offers.
  const { isPinned, togglePin } = useTabPins(tabs);
  const label = t(I18nKey.CONVERSATION$CUSTOMIZE_TABS);
  return (
    <Popover.Root open={isOpen} onOpenChange={setIsOpen}>
      <Popover.Trigger
        data-testid="customize-tabs-button"
        aria-label={label}
        title={label}
        className={cn(formControlMutedIconButtonClassName, "size-8 shrink-0 rounded-md")}
      >
        <SvgThreeDotsVertical className="size-4" aria-hidden />
      </Popover.Trigger>
      <PopoverSurface side="bottom" align="start" aria-label={label} className="w-56">
        <ul className={dropdownListClassName}>
          {tabs.map((tab) => (
            <TabRow
              key={tab}
              tab={tab}
              isPinned={isPinned(tab)}
              isDisabled={isSandboxUnavailable(record?.sandbox_status)}
              onOpen={() => {
                navigateToTab(tab);
                setIsOpen(false);
              }}
              onTogglePin={() => togglePin(tab)}
            />
          ))}
        </ul>
      </PopoverSurface>
    </Popover.Root>
  );
}
