import { Menu } from "@base-ui/react/menu";
import {
  Archive,
  ArchiveRestore,
  CircleStop,
  Download,
  type LucideIcon,
  Pencil,
  Share2,
  SquareKanban,
  Tag,
  Trash2,
} from "lucide-react";
import { Fragment, type RefObject, useState } from "react";
import { useTranslation } from "react-i18next";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { IconMenuLabel } from "#/components/shared/menu/icon-menu-label.tsx";
import { Separator } from "#/components/shared/menu/separator.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useDownloadConversation } from "#/hooks/conversations/use-download-conversation.ts";
import { useEscapeBoundary } from "#/hooks/use-close-on-escape.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ToggleSwitchVisual } from "#/ui/toggle-switch.tsx";
import { cn } from "#/utils/cn.ts";
import { isConversationLive } from "#/utils/conversations/execution-status.ts";
import type { ConversationMenuEntries } from "./conversation-menu-entries.ts";
import { MenuEntry, menuItemClassName, menuPopupClassName } from "./menu-parts.tsx";
import { NewConversationSubmenu } from "./new-conversation-submenu.tsx";

type ConversationCardContextMenuProps = ConversationMenuEntries & {
  /** The menu hangs below it, and gives the focus back to it. */
  buttonRef: RefObject<HTMLButtonElement | null>;
  buttonId: string;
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
  const portalProps = useAppearancePortalProps();
  const [startsOnEntry, setStartsOnEntry] = useState(isOpenedByKey);
  const hasSandbox = offers(useActiveBackend().backend, "sandboxes");
  const download = useDownloadConversation();
  useEscapeBoundary(true);

  /** The row hides the button once the menu is closed, unless the button has the focus by then. */
  function closeOntoButton() {
    buttonRef.current?.focus();
    onClose();
  }

  function entry(icon: LucideIcon, label: I18nKey, onSelect: (() => void) | undefined) {
    return onSelect && <MenuEntry key={label} icon={icon} label={t(label)} onSelect={onSelect} />;
  }
  const { turnIntoProject, onNewConversationInSandbox, onToggleShared } = actions;
  const projectLabel =
    turnIntoProject?.action === "open"
      ? I18nKey.PROJECTS$OPEN_ITS_PROJECT
      : I18nKey.PROJECTS$TURN_INTO;
  const stopLabel = hasSandbox ? I18nKey.COMMON$STOP_SANDBOX : I18nKey.COMMON$STOP_CONVERSATION;
  const canStop = isConversationLive(executionStatus, sandboxStatus);

  const sections = [
    [
      entry(Pencil, I18nKey.BUTTON$RENAME, actions.onRename),
      entry(Tag, I18nKey.CONVERSATION$EDIT_TAGS, actions.onEditTags),
    ],
    [entry(SquareKanban, projectLabel, turnIntoProject?.run)],
    [
      onNewConversationInSandbox && (
        <NewConversationSubmenu key="new" onChoose={onNewConversationInSandbox} />
      ),
      entry(CircleStop, stopLabel, canStop ? actions.onStop : undefined),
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
      entry(Trash2, I18nKey.COMMON$DELETE_CONVERSATION, actions.onDelete),
    ],
  ];
  const drawn = sections.map((entries) => entries.filter(Boolean)).filter(({ length }) => length);

  return (
    <Menu.Root
      open
      modal={false}
      onOpenChange={(_isOpen, { reason, event }) => {
        const isOnButton = buttonRef.current?.contains(event.target as Node | null);
        // The click that follows closes the menu; closed already, it would open again.
        if (reason === "outside-press" && isOnButton) return;
        if (reason === "outside-press" || reason === "focus-out") onClose();
        else closeOntoButton();
      }}
    >
      <Menu.Portal {...portalProps}>
        <Menu.Positioner
          anchor={buttonRef}
          align="end"
          sideOffset={4}
          collisionPadding={8}
          className="z-50"
        >
          <Menu.Popup
            aria-labelledby={buttonId}
            finalFocus={false}
            onFocus={({ target, currentTarget }) => {
              // The menu itself gets the focus first, which is right for whoever uses a pointer.
              if (!startsOnEntry || target !== currentTarget) return;
              setStartsOnEntry(false);
              currentTarget.querySelector<HTMLElement>("[role^=menuitem]")?.focus();
            }}
            // React hands the events on to what the button stands in, which may be a link.
            onClick={(event) => event.stopPropagation()}
            onKeyDown={(event) => {
              if (event.key !== "Tab") return;
              event.preventDefault();
              event.preventBaseUIHandler();
              closeOntoButton();
            }}
            className={cn(menuPopupClassName, "max-w-70 min-w-50")}
          >
            {drawn.map((entries, index) => (
              <Fragment key={index}>
                {index > 0 && <Separator inset="menu" />}
                {entries}
              </Fragment>
            ))}
          </Menu.Popup>
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.Root>
  );
}
