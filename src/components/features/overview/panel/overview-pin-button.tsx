/*
 * Draws a small icon button that reports and flips whether one named thing is pinned. It holds no
 * state: the caller passes the current pin state and is told of a press. The action's text alone
 * is the tooltip, while the accessible label adds the name, so that several of these buttons in a
 * list can be told apart.
 */
import { Pin } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

type OverviewPinButtonProps = {
  /** What it shows or hides. */
  name: string;
  isPinned: boolean;
  onClick: () => void;
};

export function OverviewPinButton({ name, isPinned, onClick }: OverviewPinButtonProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Names what a press will do, not the present state: a pinned row is offered the unpin text.
  const label = t(
    isPinned
      ? I18nKey.CONVERSATION$UNPIN_OVERVIEW_SECTION
      : I18nKey.CONVERSATION$PIN_OVERVIEW_SECTION,
  );
  return (
    <button
      type="button"
      aria-pressed={isPinned}
      aria-label={`${label}: ${name}`}
      title={label}
      onClick={onClick}
      className={cn(
        formControlMutedIconButtonClassName,
        "size-8 shrink-0 rounded-md",
        isPinned && "text-contrast",
      )}
    >
      <Pin className={cn("size-4", isPinned && "fill-current")} aria-hidden />
    </button>
  );
}
