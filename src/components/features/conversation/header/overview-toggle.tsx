/*
 * Draws the button for the overview and the box in which the overview can be peeked at. Two store
 * flags are at work: one for the overview beside the chat, one for the peek. In a wide window a
 * press flips the first and a resting mouse sets the second, with a short delay before it is
 * cleared; in a narrow one a press flips the second and hovering does nothing.
 */
import { LayoutList } from "lucide-react";
import { type PointerEvent, type ReactNode, useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { AppearancePortal } from "#/components/shared/appearance-portal.tsx";
import { useBreakpoint } from "#/hooks/page/use-breakpoint.ts";
import { useCloseOnEscape } from "#/hooks/page/use-close-on-escape.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { usePopoverPosition } from "#/hooks/page/use-popover-position.ts";
import { showRightPanel } from "#/hooks/use-select-conversation-tab.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { HeaderToggle } from "./header-toggle.tsx";
import { closeOverviewPeekNow, closeOverviewPeekSoon, openOverviewPeek } from "./overview-peek.ts";

const PEEK_WIDTH_PX = 240;

type OverviewToggleProps = {
  isArchived: boolean;
  /** The overview, for a peek at it. */
  children: ReactNode;
};

/**
 * Shows and hides the overview. While the panel has its place, the pointer can peek at it. In a narrow
 * window, where it has no place at all, a press opens the same box.
 */
export function OverviewToggle({ isArchived, children }: OverviewToggleProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId } = useConversationId();
  const isNarrow = useBreakpoint();
  const isBesideChat = useConversationStore((store) => store.isOverviewPanelShown);
  const isPeeked = useConversationStore((store) => store.isOverviewPanelPeeked);
  // In a narrow window the flag for the place beside the chat says nothing about what is on
  // screen, so the peek decides on label and pressed state.
  const isShown = isNarrow ? isPeeked : isBesideChat;
  const buttonRef = useRef<HTMLButtonElement>(null);
  const peek = usePopoverPosition(buttonRef, {
    open: isPeeked,
    enabled: true,
    targetWidth: PEEK_WIDTH_PX,
  });
  // The effect does nothing but return its cleanup. The timer and the peek flag live outside the
  // component, so without it both would outlast the button.
  useEffect(() => closeOverviewPeekNow, []);
  // Only for the narrow window's box, which was opened by a press. In a wide window the peek goes
  // when the mouse leaves.
  useCloseOnEscape(isNarrow && isPeeked, closeOverviewPeekNow, buttonRef);

  function toggle() {
    const store = useConversationStore.getState();
    if (isNarrow) return store.setIsOverviewPanelPeeked(!isPeeked);
    // In a wide window the right panel is asked to go before the overview's flag is flipped. With
    // the panel shown and the overview off, one press requests the panel's closing and then sets
    // the overview to true.
    if (store.isRightPanelShown) showRightPanel(conversationId, false);
    store.setIsOverviewPanelShown(!isShown);
  }
  // A finger that touches the button does not rest on it.
  const onPointerEnter = ({ pointerType }: PointerEvent) => {
    // The box uses this handler too: when the mouse reaches it within the 150 ms,
    // `openOverviewPeek` clears the timer that leaving the button has started.
    if (pointerType === "mouse" && !isArchived && !isNarrow) openOverviewPeek();
  };
  // Left out in a narrow window, because a finger that lifts also counts as leaving and would
  // close the box that its tap has just opened.
  const onPointerLeave = isNarrow ? undefined : closeOverviewPeekSoon;

  // Backdrop and box have the same z-index, so their order matters: the box comes second and
  // therefore lies on top. The backdrop exists only in a narrow window and closes the box when
  // pressed.
  return (
    <>
      <HeaderToggle
        ref={buttonRef}
        testId="overview-toggle"
        label={t(isShown ? I18nKey.CONVERSATION$HIDE_OVERVIEW : I18nKey.CONVERSATION$SHOW_OVERVIEW)}
        isArchived={isArchived}
        isHighlighted={isShown || isPeeked}
        isTooltipHidden={isPeeked}
        aria-pressed={isShown}
        onClick={toggle}
        onPointerEnter={onPointerEnter}
        onPointerLeave={onPointerLeave}
      >
        <LayoutList className="size-4" aria-hidden />
      </HeaderToggle>
      {peek && (
        <AppearancePortal>
          {isNarrow && <div className="fixed inset-0 z-50" onClick={closeOverviewPeekNow} />}
          <div
            data-testid="overview-peek"
            style={peek}
            onPointerEnter={onPointerEnter}
            onPointerLeave={onPointerLeave}
            className="border-border-subtle bg-tertiary text-foreground fixed z-50 rounded-lg border shadow-lg"
          >
            {children}
          </div>
        </AppearancePortal>
      )}
    </>
  );
}
