/*
 * Draws a small circle, empty while isDone is false and filled with a tick once it is true.
 */
import { Check } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

/** The circle before something to do, which gets a tick once that is done. */
export function StepMark({ isDone }: { isDone: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Once done, the circle is an image with a translated name, and the tick inside stays hidden.
  // Until then the whole circle is hidden from screen readers.
  return (
    <span
      {...(isDone ? { role: "img", "aria-label": t(I18nKey.HOME$DONE) } : { "aria-hidden": true })}
      className={cn(
        "flex size-4 shrink-0 items-center justify-center rounded-full border",
        isDone
          ? "border-status-success bg-status-success text-contrast-foreground"
          : "border-text-subtle",
      )}
    >
      {isDone && <Check className="size-3" strokeWidth={3} aria-hidden />}
    </span>
  );
}
