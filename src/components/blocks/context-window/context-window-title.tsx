/*
 * Turns the token counts into one percentage, from which both the words and their colour come. A
 * window of 0 means that its size isn't known.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import {
  type ContextUsage,
  contextTone,
  contextWindowPercent,
} from "#/utils/conversations/context-usage.ts";
import { contextTextClassNames } from "./context-tones.ts";
import { useContextUsageText } from "./use-context-usage-text.ts";

/** Heads what tells how full the context is, and says it in words. */
export function ContextWindowTitle({ perTurnToken, contextWindow }: ContextUsage) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const percent = contextWindowPercent(perTurnToken, contextWindow);
  // Read even when the size is unknown, since a hook must run on every render; the text is then
  // dropped for the label that says so.
  const usageText = useContextUsageText(percent);
  return (
    <div className="flex flex-wrap items-baseline justify-between gap-x-3">
      <h2 className="font-medium">{t(I18nKey.CONVERSATION$CONTEXT_WINDOW)}</h2>
      <span className={cn("text-xs", contextTextClassNames[contextTone(percent)])}>
        {contextWindow > 0 ? usageText : t(I18nKey.CONVERSATION$CONTEXT_WINDOW_UNKNOWN)}
      </span>
    </div>
  );
}
