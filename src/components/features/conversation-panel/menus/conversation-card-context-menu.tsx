/*
 * Builds the entries of a conversation's menu in four sections and hands them to the shared button
 * menu, which draws them. What is offered follows from the actions passed in, with two exceptions:
 * stopping also needs a live conversation, and downloading needs only an id. Most of the work is
 * left to the callbacks; the download alone is run from here, and the menu stays open until it has
 * ended.
 */
import { Menu } from "@base-ui/react/menu";
import { Archive, ArchiveRestore, Download, Share2, SquareKanban, Tag } from "lucide-react";
import type { RefObject } from "react";
import { useTranslation } from "react-i18next";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { ButtonMenu } from "#/components/shared/menu/button-menu.tsx";
import { IconMenuLabel } from "#/components/shared/menu/icon-menu-label.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useDownloadConversation } from "#/hooks/conversations/use-download-conversation.ts";
import { turnIntoProjectLabelKey } from "#/hooks/projects/use-turn-into-project.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ToggleSwitchVisual } from "#/ui/toggle-switch.tsx";
import { isConversationLive } from "#/utils/conversations/execution-status.ts";
import type { ConversationMenuEntries } from "./conversation-menu-entries.ts";
import { MenuEntry, menuItemClassName } from "#/components/shared/menu/menu-entry.tsx";
import type { MenuIcon } from "#/components/shared/menu/menu-item-label.tsx";
import { SvgCloseSmall } from "#/icons/close-small.tsx";
import { SvgUDelete } from "#/icons/u-delete.tsx";
import { SvgUEdit } from "#/icons/u-edit.tsx";
import { NewConversationSubmenu } from "./new-conversation-submenu.tsx";

/**
 * The entries' data and actions come from the type shared with the button, and what is added here
 * ties the menu to that button.
 */
type ConversationCardContextMenuProps = ConversationMenuEntries & {
  /** The menu hangs below it, and gives the focus back to it. */
  buttonRef: RefObject<HTMLButtonElement | null>;
  buttonId: string;
  /**
   * Whether the button was pressed by keyboard and not by pointer. It is only passed on to the
   * button menu.
   */
  isOpenedByKey: boolean;
  onClose: () => void;
};

/** What can be done with a conversation. Each entry is there only when its action is given. */
export function ConversationCardContextMenu({
  conversationId,
  executionStatus,
  sandboxStatus,
  isShared = false,
  buttonRef,
  buttonId,
  isOpenedByKey,
  onClose,
  ...actions
}: ConversationCardContextMenuProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Only the wording of the stop entry depends on this. The action behind it is the same.
  const hasSandbox = offers(useActiveBackend().backend, "sandboxes");
  const download = useDownloadConversation();

  // For the download, whose entry doesn't close the menu by itself. It runs when the download
  // settles, so after a failure as well as after a success. The focus has to move before onClose,
  // while the button can still take it.
  function closeOntoButton() {
    // The row hides it once the menu is closed, unless it has the focus by then.
    buttonRef.current?.focus();
    onClose();
  }

  // Gives undefined when there is no action, which leaves a gap in the section. The label is also
  // the React key, so no two entries of a section may have the same one.
  function entry(icon: MenuIcon, label: I18nKey, onSelect: (() => void) | undefined) {
    return onSelect && <MenuEntry key={label} icon={icon} label={t(label)} onSelect={onSelect} />;
  }
  const { turnIntoProject, onNewConversationInSandbox, onToggleShared } = actions;
  const stopLabel = hasSandbox ? I18nKey.COMMON$STOP_SANDBOX : I18nKey.COMMON$STOP_CONVERSATION;
  // A conversation that isn't live gets no stop entry, even if onStop is given.
  const canStop = isConversationLive(executionStatus, sandboxStatus);

  // The order here is the order in the menu. Sections keep their place when entries are missing,
  // and one may hold nothing but gaps: without turnIntoProject the second is just [undefined]. The
  // download entry is disabled while its request is pending, as it stays in view and could be
  // pressed again.
  const sections = [
    [
      entry(SvgUEdit, I18nKey.BUTTON$RENAME, actions.onRename),
      entry(Tag, I18nKey.CONVERSATION$EDIT_TAGS, actions.onEditTags),
    ],
    [
      turnIntoProject &&
        entry(SquareKanban, turnIntoProjectLabelKey(turnIntoProject.action), turnIntoProject.run),
    ],
    [
      onNewConversationInSandbox && (
        <NewConversationSubmenu key="new" onChoose={onNewConversationInSandbox} />
      ),
      entry(SvgCloseSmall, stopLabel, canStop ? actions.onStop : undefined),
      conversationId && (
        <MenuEntry
          key="download"
          icon={Download}
          label={t(I18nKey.BUTTON$DOWNLOAD_CONVERSATION_DATA)}
          closesMenu={false}
          isDisabled={download.isPending}
          // Nothing is closed when this menu is gone by then, and another one may be open.
          onSelect={() => download.mutate(conversationId, { onSettled: closeOntoButton })}
        />
      ),
    ],
    [
      onToggleShared && (
        <Menu.CheckboxItem
          key="share"
          checked={isShared}
          onCheckedChange={onToggleShared}
          closeOnClick
          className={menuItemClassName}
        >
          <IconMenuLabel
            icon={<Share2 className="size-4" />}
            text={t(I18nKey.CONVERSATION$SHARE_WITH_ORG_USERS)}
          />
          <ToggleSwitchVisual enabled={isShared} size="sm" />
        </Menu.CheckboxItem>
      ),
      entry(Archive, I18nKey.COMMON$ARCHIVE_CONVERSATION, actions.onArchive),
      entry(ArchiveRestore, I18nKey.COMMON$UNARCHIVE_CONVERSATION, actions.onUnarchive),
      entry(SvgUDelete, I18nKey.COMMON$DELETE_CONVERSATION, actions.onDelete),
    ],
  ];
  return (
    <ButtonMenu
      buttonRef={buttonRef}
      buttonId={buttonId}
      isOpenedByKey={isOpenedByKey}
      onClose={onClose}
      sections={sections}
    />
  );
}
