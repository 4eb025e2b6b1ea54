/*
 * Draws a bar and a line of text for the share of the budget that is spent. Both come from one
 * percentage, which the bar caps and the text does not.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatDollars } from "#/i18n/format-dollars.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

/**
 * The comparison is strict: at exactly 80 percent the bar still has its normal colour.
 */
const WARNING_PERCENT = 80;

/** How much of its budget a conversation has spent; nothing without a budget. */
export function BudgetSection({ cost, maxBudget }: { cost: number; maxBudget: number | null }) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The negated comparison also turns away NaN, besides zero and negative budgets, so the division
  // below has a positive divisor.
  if (maxBudget === null || !(maxBudget > 0)) return null;
  // A cost of 20 on a budget of 10 gives 200: the text reports 200 percent, while the bar stops at
  // its full width.
  const percent = (cost / maxBudget) * 100;
  return (
    <div className="flex flex-col gap-1">
      <div className="bg-contrast/10 h-1.5 overflow-hidden rounded-full">
        <div
          data-testid="budget-bar"
          className={cn(
            "h-full rounded-full",
            percent > WARNING_PERCENT ? "bg-feedback-error" : "bg-foreground",
          )}
          style={{ width: `${Math.min(100, percent)}%` }}
        />
      </div>
      <p className="text-muted text-end text-xs tabular-nums">
        {t(I18nKey.CONVERSATION$BUDGET_USAGE_FORMAT, {
          currentCost: formatDollars(cost, 4),
          maxBudget: formatDollars(maxBudget, 4),
          usagePercentage: percent.toLocaleString(i18n.language, {
            useGrouping: false,
            minimumFractionDigits: 2,
            maximumFractionDigits: 2,
          }),
          used: t(I18nKey.CONVERSATION$USED),
        })}
      </p>
    </div>
  );
}
