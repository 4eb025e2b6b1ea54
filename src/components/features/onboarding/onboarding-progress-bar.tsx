/*
 * Draws the progress as a row of segments and reports the same position to assistive technology.
 * At index 1 of 4 steps, segment 0 is completed, 1 is current, and 2 and 3 are upcoming; the
 * reported value is 2 in a range from 1 to 4.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

function getState(index: number, currentIndex: number): "completed" | "current" | "upcoming" {
  if (index === currentIndex) return "current";
  return index < currentIndex ? "completed" : "upcoming";
}

/** One segment for each step. */
export function OnboardingProgressBar({
  currentIndex,
  totalSteps,
  className,
}: {
  /**
   * Counted from zero. The segment at this index is filled like those before it.
   */
  currentIndex: number;
  totalSteps: number;
  className?: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div
      role="progressbar"
      aria-label={t(I18nKey.ONBOARDING$TITLE)}
      aria-valuemin={1}
      aria-valuemax={totalSteps}
      aria-valuenow={currentIndex + 1}
      className={cn("flex gap-1.5", className)}
    >
      {Array.from({ length: totalSteps }, (_, index) => (
        <div
          key={index}
          data-testid={`onboarding-progress-step-${index}`}
          data-state={getState(index, currentIndex)}
          className={cn(
            "h-1 flex-1 rounded-full transition-colors duration-300 motion-reduce:transition-none",
            index <= currentIndex ? "bg-contrast" : "bg-contrast/15",
          )}
        />
      ))}
    </div>
  );
}
