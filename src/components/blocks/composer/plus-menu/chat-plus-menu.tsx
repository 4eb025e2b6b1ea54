/*
 * Renders the "+" button and keeps whether its menu is open and by what means. The menu's content
 * is imported only when the pointer enters the button or it gets the focus, which gives the import
 * a head start on the click. Once wanted, the content stays mounted after the menu closes, because
 * the dialogs opened from it live there.
 */
import { Plus } from "lucide-react";
import { useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

const PlusMenuContent = createLaterComponent(
  async () => (await import("./plus-menu-content.tsx")).PlusMenuContent,
);

/** The "+" of the composer, and everything that hangs on it. */
export function ChatPlusMenu({
  handleFileIconClick,
  disabled = false,
  showAgentProfileSwitch = false,
}: {
  handleFileIconClick: () => void;
  disabled?: boolean;
  showAgentProfileSwitch?: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Null means closed; the other two tell the content whether the menu was opened from the
  // keyboard.
  const [opened, setOpened] = useState<"by-key" | "by-pointer" | null>(null);
  // From the first sign that the menu will be opened, so that it is there with all its entries.
  const [isWanted, setIsWanted] = useState(false);
  const buttonRef = useRef<HTMLButtonElement>(null);
  const buttonId = useId();
  const label = t(I18nKey.CHAT_INTERFACE$PLUS_MENU);
  return (
    <>
      <button
        ref={buttonRef}
        id={buttonId}
        type="button"
        data-testid="chat-plus-menu-button"
        aria-label={label}
        title={label}
        aria-haspopup="menu"
        aria-expanded={opened !== null}
        disabled={disabled}
        onPointerEnter={() => setIsWanted(true)}
        onFocus={() => setIsWanted(true)}
        onClick={(event) => {
          // A click on the composer would give the text box the focus.
          event.stopPropagation();
          // Said again for a click that neither a pointer event nor the focus came before:
          // otherwise the menu would count as open with nothing mounted to show it.
          setIsWanted(true);
          // Browsers report a `detail` of 0 for a click made with Enter or Space and 1 for a
          // single mouse click. If the menu is open, either one closes it.
          setOpened(opened ? null : event.detail === 0 ? "by-key" : "by-pointer");
        }}
        className={cn(
          formControlMutedIconButtonClassName,
          "aria-expanded:bg-interactive-selected aria-expanded:text-contrast size-8 shrink-0 disabled:cursor-not-allowed disabled:opacity-50",
        )}
      >
        <Plus aria-hidden size={18} />
      </button>
      {isWanted && (
        <PlusMenuContent
          button={{ buttonRef, buttonId }}
          opened={opened}
          onClose={() => setOpened(null)}
          onAddFiles={handleFileIconClick}
          isDisabled={disabled}
          showAgentProfileSwitch={showAgentProfileSwitch}
        />
      )}
    </>
  );
}
