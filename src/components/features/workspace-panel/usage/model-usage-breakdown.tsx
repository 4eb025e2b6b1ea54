/*
 * Lists the cost of each model, with its input and output tokens in small print below the name.
 * The rows keep the order of the given list.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatNumber } from "#/i18n/format-number.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { ModelUsage } from "#/types/app-conversation.ts";
import { formatConversationCost } from "#/utils/conversations/conversation-cost.ts";
import { UsageRow } from "./usage-row.tsx";

/** What each model has cost. */
export function ModelUsageBreakdown({ models }: { models: ModelUsage[] }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Leaves out the heading too, which would otherwise stand above an empty list.
  if (models.length === 0) return null;
  return (
    <div>
      <h3 className="font-medium">{t(I18nKey.CONVERSATION$BY_MODEL)}</h3>
      <dl>
        {models.map(({ modelName, accumulatedCost, usage }) => {
          const { prompt_tokens: input, completion_tokens: output } = usage;
          // The name serves as the key, so a model may occur only once in the list. Each cost is
          // formatted against the model's own tokens: 0 with 1000 tokens shows a dash, even if
          // other models have a price.
          return (
            <UsageRow
              key={modelName}
              label={
                <>
                  {modelName}
                  <span className="text-muted block ps-4 text-xs">
                    {t(I18nKey.CONVERSATION$INPUT)} {formatNumber(input)} ·{" "}
                    {t(I18nKey.CONVERSATION$OUTPUT)} {formatNumber(output)}
                  </span>
                </>
              }
              value={formatConversationCost(accumulatedCost, input + output)}
            />
          );
        })}
      </dl>
    </div>
  );
}
