/*
 * Shows the total cost of a conversation, its budget and up to two notes on how far the figure can
 * be relied on. Whether the cost is really known is settled first, and the budget bar and the
 * notes follow from that.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  formatConversationCost,
  isZeroCostWithTokens,
} from "#/utils/conversations/conversation-cost.ts";
import { BudgetSection } from "./budget-section.tsx";
import { UsageRow } from "./usage-row.tsx";

type CostSummaryProps = {
  cost: number;
  maxBudget: number | null;
  /** Of all models together. */
  tokens: number;
  /** Nobody knows what some of the models cost. */
  hasUnpricedModel: boolean;
  /** The cost comes from price lists. */
  isEstimate: boolean;
};

export function CostSummary({
  cost,
  maxBudget,
  tokens,
  hasUnpricedModel,
  isEstimate,
}: CostSummaryProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // With cost 0 and 1000 tokens, the row shows a dash, the budget and the estimate note are left
  // out, and the note on missing cost data appears. With cost 1 and hasUnpricedModel set, both
  // notes can stand together.
  const isUnpriced = isZeroCostWithTokens(cost, tokens);
  return (
    <div className="flex flex-col gap-2">
      {!isUnpriced && <BudgetSection cost={cost} maxBudget={maxBudget} />}
      <dl>
        <UsageRow
          label={t(I18nKey.CONVERSATION$TOTAL_COST)}
          value={formatConversationCost(cost, tokens)}
          className="font-semibold"
        />
      </dl>
      {(isUnpriced || hasUnpricedModel) && (
        <p className="text-muted text-xs">{t(I18nKey.CONVERSATION$NO_COST_DATA)}</p>
      )}
      {!isUnpriced && isEstimate && (
        <p className="text-muted text-xs">{t(I18nKey.CONVERSATION$COST_ESTIMATE_NOTE)}</p>
      )}
    </div>
  );
}
