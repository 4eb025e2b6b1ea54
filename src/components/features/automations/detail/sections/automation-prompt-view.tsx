/*
 * Shows a prompt and, if it is taller than a limit, cuts it with a fade and offers a button to
 * open and close it. Height is measured in the DOM, since line breaks depend on the width.
 */
import { useLayoutEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { observeResize } from "#/components/shared/fitting-line/observe-resize.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { MoreButton } from "./more-button.tsx";

/** In pixels; the class below names it, too. */
const SHORT_HEIGHT = 240;

/** What the agent is told, cut where it is long. */
export function AutomationPromptView({ prompt }: { prompt: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isExpanded, setIsExpanded] = useState(false);
  const [isLong, setIsLong] = useState(false);
  const textRef = useRef<HTMLParagraphElement>(null);
  // A layout effect measures before the browser paints, so a long prompt doesn't flash up in full
  // first.
  useLayoutEffect(() => {
    const text = textRef.current;
    if (!text) return;
    // Measures the paragraph and not the wrapper that cuts it; the wrapper's height would never
    // exceed the limit once cut. At 24 pixels a line, ten lines make 240 and stay whole, while
    // eleven make 264 and are cut.
    const measure = () => setIsLong(text.offsetHeight > SHORT_HEIGHT);
    measure();
    // What this returns serves as the effect's cleanup, run before a new prompt is measured and on
    // unmount.
    return observeResize(text, measure);
  }, [prompt]);
  // Expanding lifts the cut but leaves isLong alone, so the button remains for closing.
  const isCut = isLong && !isExpanded;
  return (
    <div className="flex flex-col">
      <div
        className={cn(
          isCut &&
            "max-h-[240px] overflow-hidden mask-[linear-gradient(to_bottom,black_60%,transparent)]",
        )}
      >
        <p
          ref={textRef}
          dir="auto"
          data-testid="automation-prompt"
          className="text-contrast text-sm leading-6 wrap-anywhere whitespace-pre-wrap"
        >
          {prompt}
        </p>
      </div>
      {isLong && (
        <MoreButton isExpanded={isExpanded} onToggle={() => setIsExpanded(!isExpanded)}>
          {t(isExpanded ? I18nKey.COMMON$VIEW_LESS : I18nKey.COMMON$VIEW_MORE)}
        </MoreButton>
      )}
    </div>
  );
}
