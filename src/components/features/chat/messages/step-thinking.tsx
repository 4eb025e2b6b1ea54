/*
 * Renders a step's reasoning as a small titled block: a lightbulb and a translated heading above
 * the Markdown text, which ThinkingContent draws.
 */
import { Lightbulb } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ThinkingContent } from "./thinking-content.tsx";

/** What the agent thought before a step, among the step's details. */
export function StepThinking({ content }: { content: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // ThinkingContent makes the same check, but without this one a blank text would leave the
  // heading standing over nothing.
  if (!content.trim()) return null;
  return (
    <div className="mb-2">
      <p className="text-muted flex items-center gap-1.5 text-xs">
        <Lightbulb aria-hidden size={12} />
        {t(I18nKey.THINKING$TITLE)}
      </p>
      <div className="ps-4.5">
        <ThinkingContent content={content} />
      </div>
    </div>
  );
}
