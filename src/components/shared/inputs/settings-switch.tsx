/*
 * Draws a switch as a visually hidden checkbox with a visible track beside it, both inside one
 * label, so that a click on any part of it toggles the checkbox. The state comes from `isToggled`
 * where that is given, else from the component's own state. The checkbox takes the focus, and the
 * label draws the outline for it.
 */
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandBadge } from "#/components/shared/badge.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ToggleSwitchVisual } from "#/ui/toggle-switch.tsx";
import { cn } from "#/utils/cn.ts";

type SettingsSwitchProps = {
  children?: ReactNode;
  testId?: string;
  /** A form submits the state under it. */
  name?: string;
  /**
   * Called with the state the user asks for. Where `isToggled` is given, the switch moves only
   * once the caller passes that back.
   */
  onToggle?: (isToggled: boolean) => void;
  /**
   * Read once, when the switch is first shown; later changes of it have no effect.
   */
  defaultIsToggled?: boolean;
  /** Decides what is shown, whatever was clicked. */
  isToggled?: boolean;
  isBeta?: boolean;
  /**
   * A disabled checkbox is also left out of what a form submits.
   */
  isDisabled?: boolean;
  togglePosition?: "left" | "right";
  /** Needed where the children don't name it. */
  ariaLabel?: string;
  ariaDescribedBy?: string;
};

/** A labelled switch. */
export function SettingsSwitch({
  children,
  testId,
  name,
  onToggle,
  defaultIsToggled = false,
  isToggled,
  isBeta = false,
  isDisabled = false,
  togglePosition = "left",
  ariaLabel,
  ariaDescribedBy,
}: SettingsSwitchProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [ownState, setOwnState] = useState(defaultIsToggled);
  // A given false counts too: only a missing `isToggled` falls back to the own state.
  const isOn = isToggled ?? ownState;
  // Reverses the row by style alone; the order in the document stays the same.
  const isLabelFirst = togglePosition === "right";
  return (
    <label
      className={cn(
        "has-focus-visible:outline-contrast/40 relative flex min-w-0 items-center gap-2 rounded-lg has-focus-visible:outline-2 has-focus-visible:outline-offset-2",
        isLabelFirst ? "w-full flex-row-reverse justify-between" : "w-fit max-w-full",
        isDisabled ? "cursor-not-allowed" : "cursor-pointer",
      )}
    >
      <input
        type="checkbox"
        role="switch"
        data-testid={testId}
        name={name}
        checked={isOn}
        disabled={isDisabled}
        aria-label={ariaLabel}
        aria-describedby={ariaDescribedBy}
        onChange={(event) => {
          // Kept up to date even where `isToggled` decides, so it holds the last click if that
          // prop is later left out.
          setOwnState(event.target.checked);
          onToggle?.(event.target.checked);
        }}
        className="sr-only"
      />
      {/* Its text is read also where nothing can be switched. */}
      <ToggleSwitchVisual enabled={isOn} className={cn(isDisabled && "opacity-50")} />
      {(children || isBeta) && (
        <span className="flex min-w-0 items-center gap-1 text-sm">
          {children}
          {isBeta && <BrandBadge>{t(I18nKey.BADGE$BETA)}</BrandBadge>}
        </span>
      )}
    </label>
  );
}
