/*
 * Renders the pill that opens the plugin picker and tells how many plugins are chosen; the parent
 * owns both the count and the dialog.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgPlugin } from "#/icons/plugin.tsx";
import { formControlMutedPillClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

export function PluginPickerButton({
  count,
  onPress,
  disabled = false,
}: {
  /** How many are chosen. */
  count: number;
  onPress: () => void;
  disabled?: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The badge is left out at 0. The comparison matters: `count &&` alone would make React print
  // the 0. At 12 the badge grows beyond its least width, since only a minimum is set.
  // `aria-haspopup` announces that a dialog will follow.
  return (
    <button
      type="button"
      data-testid="plugin-picker-button"
      aria-haspopup="dialog"
      onClick={onPress}
      disabled={disabled}
      className={cn(
        formControlMutedPillClassName,
        "shrink-0 py-0.5 disabled:pointer-events-none disabled:opacity-60",
      )}
    >
      <SvgPlugin className="size-4 shrink-0" aria-hidden />
      {t(I18nKey.PLUGINS$PICKER_TRIGGER)}
      {count > 0 && (
        <span className="bg-contrast text-contrast-foreground text-2xs flex h-4 min-w-4 items-center justify-center rounded-full px-1">
          {count}
        </span>
      )}
    </button>
  );
}
