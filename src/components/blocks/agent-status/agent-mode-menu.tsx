/*
 * Offers the code and plan modes in a menu above the button that opens it, with the active one
 * marked. It holds no state of its own: the owner mounts it while open, and a choice, a click
 * outside or Escape asks the owner through onClose to take it away.
 */
import { CodeXml } from "lucide-react";
import type { MouseEvent, RefObject } from "react";
import { useTranslation } from "react-i18next";
import { ContextMenu } from "#/components/shared/menu/context-menu.tsx";
import { ContextMenuListItem } from "#/components/shared/menu/context-menu-list-item.tsx";
import { MenuItemWithDescription } from "#/components/shared/menu/menu-item-with-description.tsx";
import { useClickOutsideElement } from "#/hooks/page/use-click-outside-element.ts";
import { useCloseOnEscape } from "#/hooks/page/use-close-on-escape.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { ChecklistIcon } from "#/icons/checklist-icon.tsx";
import type { ConversationMode } from "#/utils/conversations/conversation-local-storage.ts";

export function AgentModeMenu({
  activeMode,
  buttonRef,
  onClose,
  onCodeClick,
  onPlanClick,
}: {
  activeMode: ConversationMode;
  /**
   * The button that toggles the menu. Both closing hooks are told of it, as a press on it already
   * changes the open state, and a second close on the same press would work against that toggle.
   */
  buttonRef: RefObject<HTMLElement | null>;
  onClose: () => void;
  onCodeClick: () => void;
  /**
   * Takes the event, unlike onCodeClick, because the owner passes the same handler for its
   * keyboard shortcut.
   */
  onPlanClick: (event: MouseEvent) => void;
}) {
  const { t } = useTranslation("velquin");
  const menuRef = useClickOutsideElement<HTMLUListElement>(onClose, buttonRef);
  useCloseOnEscape(true, onClose, buttonRef);
  // Wraps an action so that the menu closes after it. If the action throws, onClose isn't reached
  // and the menu stays open.
  const choose = (action: (event: MouseEvent) => void) => (event: MouseEvent) => {
    action(event);
    onClose();
  };
  return (
    <ContextMenu ref={menuRef} position="top" alignment="left" spacing="none" className="mb-2 w-60">
      <ContextMenuListItem onClick={choose(onCodeClick)}>
        <MenuItemWithDescription
          icon={CodeXml}
          title={t(I18nKey.COMMON$CODE)}
          description={t(I18nKey.COMMON$CODE_AGENT_DESCRIPTION)}
          isActive={activeMode === "code"}
        />
      </ContextMenuListItem>
      <ContextMenuListItem onClick={choose(onPlanClick)}>
        <MenuItemWithDescription
          icon={ChecklistIcon}
          title={t(I18nKey.COMMON$PLAN)}
          description={t(I18nKey.COMMON$PLAN_AGENT_DESCRIPTION)}
          isActive={activeMode === "plan"}
        />
      </ContextMenuListItem>
    </ContextMenu>
  );
}
