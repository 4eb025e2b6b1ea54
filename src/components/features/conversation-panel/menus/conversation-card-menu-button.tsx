/*
 * Shows the button with the three dots on a conversation and, while it is open, the menu below it.
 * Whether it is open is decided by the parent, which gets each wish to change it through
 * onContextMenuToggle. The menu's code is loaded apart from the button, beginning when the pointer
 * or the focus reaches it.
 */
import { useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { EllipsisButton } from "#/components/shared/buttons/ellipsis-button.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { isExecutionPaused } from "#/utils/conversations/execution-status.ts";
import type { ConversationMenuEntries } from "./conversation-menu-entries.ts";

export type ConversationCardMenuButtonProps = ConversationMenuEntries & {
  isOpen: boolean;
  onContextMenuToggle: (isOpen: boolean) => void;
};

/** A long list has many of these buttons, and seldom a menu. */
const ConversationCardContextMenu = createLaterComponent(
  async () => (await import("./conversation-card-context-menu.tsx")).ConversationCardContextMenu,
);
/**
 * Only a head start, so a failed load is dropped here instead of surfacing as an unhandled
 * rejection.
 */
const loadMenu = () => void ConversationCardContextMenu.load().catch(() => {});

export function ConversationCardMenuButton({
  isOpen,
  onContextMenuToggle,
  ...entries
}: ConversationCardMenuButtonProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const buttonRef = useRef<HTMLButtonElement>(null);
  const buttonId = useId();
  // Remembered from the last click, because the menu mounts only afterwards and can't see the
  // event.
  const [isOpenedByKey, setIsOpenedByKey] = useState(false);
  return (
    <>
      <EllipsisButton
        ref={buttonRef}
        id={buttonId}
        tabIndex={-1}
        ariaLabel={t(I18nKey.COMMON$MORE_OPTIONS)}
        title={t(I18nKey.COMMON$MORE_OPTIONS)}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onPointerEnter={loadMenu}
        onFocus={loadMenu}
        onClick={(event) => {
          // Keeps the click from acting on what surrounds the button, such as following a link.
          event.preventDefault();
          event.stopPropagation();
          // A click made with Enter or Space has a detail of 0, one with the mouse counts from 1.
          setIsOpenedByKey(event.detail === 0);
          onContextMenuToggle(!isOpen);
        }}
        className={cn(
          "relative pointer-coarse:after:absolute pointer-coarse:after:-inset-y-2.5 pointer-coarse:after:-start-0.5 pointer-coarse:after:-end-1.5",
          isExecutionPaused(entries.executionStatus) && "opacity-60",
        )}
      />
      {isOpen && (
        <ConversationCardContextMenu
          {...entries}
          buttonRef={buttonRef}
          buttonId={buttonId}
          isOpenedByKey={isOpenedByKey}
          onClose={() => onContextMenuToggle(false)}
        />
      )}
    </>
  );
}
