/*
 * Gives both menus their frame: a fixed box in a portal, with focus on opening, movement by keys
 * and the ways to close it. It holds no open state; it is open as long as its owner renders it,
 * and asks through onClose to be taken away. Escape and a press outside both end there, except
 * that a press is ignored while a dialog covers the menu.
 */
import {
  type CSSProperties,
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useRef,
} from "react";
import { useTranslation } from "react-i18next";
import { AppearancePortal } from "#/components/shared/appearance-portal.tsx";
import { useCloseOnEscape } from "#/hooks/page/use-close-on-escape.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { dropdownListClassName } from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";
import { moveThroughMenu } from "../view/move-through-menu.ts";

export type NewConversationMenuProps = {
  /** The button that opens it. */
  toggleRef: RefObject<HTMLButtonElement | null>;
  /**
   * Used directly as the style of a fixed box, so the numbers are pixels from the edges of the
   * window.
   */
  position: { top: number; left: number; width: number };
  onClose: () => void;
};

type NewConversationPopoverProps = NewConversationMenuProps & {
  /** A dialog that was opened from here: whatever is pressed there leaves the menu open. */
  isCovered?: boolean;
  children: ReactNode;
};

export function NewConversationPopover({
  toggleRef,
  position,
  onClose,
  isCovered = false,
  children,
}: NewConversationPopoverProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const menuRef = useRef<HTMLDivElement>(null);
  useCloseOnEscape(true, onClose, toggleRef);
  useEffect(() => {
    // The search, even where the choice of an account stands before it.
    const find = (selector: string) => menuRef.current?.querySelector<HTMLElement>(selector);
    // The fallback matters where there is no search field or it is disabled for want of an
    // account; then the first button that can be pressed gets the focus.
    (find("input:enabled") ?? find("button:enabled"))?.focus();
  }, []);

  // An effect event sees the latest isCovered and onClose, although the listener is added just
  // once.
  const handlePress = useEffectEvent(({ target }: MouseEvent) => {
    // The toggle counts as inside. Otherwise pressing it would close the menu, and the click that
    // follows would open it again.
    const isInside = [menuRef, toggleRef].some(
      ({ current }) => target instanceof Node && current?.contains(target),
    );
    if (!isInside && !isCovered) onClose();
  });
  useEffect(() => {
    const listener = (event: MouseEvent) => handlePress(event);
    document.addEventListener("mousedown", listener);
    return () => document.removeEventListener("mousedown", listener);
  }, []);

  return (
    <AppearancePortal>
      <div
        ref={menuRef}
        role="menu"
        aria-label={t(I18nKey.CONVERSATION_PANEL$NEW_THREAD_FOLDER_ARIA)}
        data-testid="conversation-panel-new-thread-popover"
        onKeyDown={moveThroughMenu}
        style={position satisfies CSSProperties}
        className={cn(
          dropdownListClassName,
          "border-border-subtle bg-tertiary fixed z-50 rounded-md border p-1 shadow-lg",
        )}
      >
        {children}
      </div>
    </AppearancePortal>
  );
}
