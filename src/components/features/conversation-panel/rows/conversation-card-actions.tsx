/*
 * Draws the buttons that lie over the end of a card's first line, a pin toggle and a menu button.
 * The card decides which of them exist by passing or leaving out onTogglePin and menu. Each sits
 * in a box whose classes come from hoverRevealActionClassName, and an open menu sets the flag for
 * both boxes, so the pin is treated like the menu button as long as the menu is open. Nothing is
 * remembered here: state comes in through props and clicks go out through the callbacks.
 */
import { Pin } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { hoverRevealActionClassName } from "#/utils/classes/hover-reveal-classes.ts";
import { cn } from "#/utils/cn.ts";
import {
  ConversationCardMenuButton,
  type ConversationCardMenuButtonProps,
} from "../menus/conversation-card-menu-button.tsx";

function PinToggle({ isPinned, onToggle }: { isPinned: boolean; onToggle: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Names what the next click does, not the present state, so a pinned row gets the unpin text.
  // The button shows only an icon, which makes this its accessible name as well as its title.
  const label = t(
    isPinned
      ? I18nKey.CONVERSATION_PANEL$UNPIN_CONVERSATION
      : I18nKey.CONVERSATION_PANEL$PIN_CONVERSATION,
  );
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-pressed={isPinned}
      aria-label={label}
      title={label}
      onClick={onToggle}
      className="text-muted hover:text-contrast focus-visible:outline-focus relative flex size-6 cursor-pointer items-center justify-center rounded-md focus-visible:outline-2 pointer-coarse:after:absolute pointer-coarse:after:-inset-y-2.5 pointer-coarse:after:-start-2 pointer-coarse:after:-end-0.5"
    >
      <Pin className={cn("size-3.5", isPinned && "fill-current")} aria-hidden />
    </button>
  );
}

type ConversationCardActionsProps = {
  isPinned: boolean;
  alwaysShowPin: boolean;
  onTogglePin?: () => void;
  /** Missing when there is nothing to choose. */
  menu?: ConversationCardMenuButtonProps;
  isMenuOpen: boolean;
};

/** The buttons at the end of a card's first line. From its link, the arrow keys lead to them. */
export function ConversationCardActions({
  isPinned,
  alwaysShowPin,
  onTogglePin,
  menu,
  isMenuOpen,
}: ConversationCardActionsProps) {
  // The box itself takes no clicks, so a click in the gap between two buttons reaches the link
  // behind. The setting is inherited, so whatever is to be clicked in here has to turn pointer
  // events on again.
  return (
    <div className="pointer-events-none absolute end-1.5 top-1 flex gap-1 pointer-coarse:top-2.5">
      {onTogglePin && (
        <div className={hoverRevealActionClassName(alwaysShowPin || isMenuOpen)}>
          <PinToggle isPinned={isPinned} onToggle={onTogglePin} />
        </div>
      )}
      {menu && (
        <div
          className={cn(
            "flex size-6 items-center justify-center",
            hoverRevealActionClassName(isMenuOpen),
          )}
        >
          <ConversationCardMenuButton {...menu} />
        </div>
      )}
    </div>
  );
}
