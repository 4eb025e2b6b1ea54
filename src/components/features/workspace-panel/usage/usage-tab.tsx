/*
 * Lays out the usage figures of the open conversation in cards: context window, tokens with costs,
 * and the provider's balance. useUsageMetrics supplies the figures, and the conversation's record
 * tells which kind of agent runs. If neither cost nor usage is known, a placeholder or an error
 * takes the place of all cards. If only one is known, the parts that depend on the other are left
 * out.
 */
import { Gauge } from "lucide-react";
import { useTranslation } from "react-i18next";
import { ContextWindowUsage } from "#/components/blocks/context-window/context-window-usage.tsx";
import { RuntimeWaitingPlaceholder } from "#/components/blocks/runtime-waiting-placeholder.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useIsRuntimeReady } from "#/hooks/use-is-runtime-ready.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { ModelUsage } from "#/types/app-conversation.ts";
import { isZeroCostWithTokens } from "#/utils/conversations/conversation-cost.ts";
import { ConversationTabEmptyState } from "../conversation-tab-empty-state.tsx";
import { UnreadableText } from "../unreadable-text.tsx";
import { WaitingForRuntime } from "../waiting-for-runtime.tsx";
import { CompactContextSection } from "./compact-context-section.tsx";
import { CostSummary } from "./cost-summary.tsx";
import { ModelUsageBreakdown } from "./model-usage-breakdown.tsx";
import { ProviderBalanceCard } from "./provider-balance-card.tsx";
import { TokenRows } from "./token-rows.tsx";
import { UsageCard } from "./usage-card.tsx";
import { useUsageMetrics } from "./use-usage-metrics.ts";

/**
 * Cache tokens are not added, which matches the total in TokenRows.
 */
const countTokens = (usage: ModelUsage["usage"]) => usage.prompt_tokens + usage.completion_tokens;

/** What the conversation has used of its context, in tokens and in money. */
export function UsageTab() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: record } = useConversationRecord();
  const isRuntimeReady = useIsRuntimeReady();
  const { cost, maxBudget, usage, breakdown, isLoading, error } = useUsageMetrics();
  // Null means unknown here, whereas a cost of 0 is a figure and gets past this check.
  if (cost === null && usage === null) {
    // Also one that has used nothing yet has its figures.
    if (!isRuntimeReady) return <WaitingForRuntime />;
    // Asked only once the runtime is ready, so waiting for the runtime takes precedence over
    // loading. What gets past both has no figures and nothing under way, and is reported as
    // unreadable.
    if (isLoading) return <RuntimeWaitingPlaceholder messageKey={I18nKey.HOME$LOADING} />;
    return (
      <ConversationTabEmptyState icon={<Gauge />}>
        <UnreadableText error={error} />
      </ConversationTabEmptyState>
    );
  }
  // A null usage stays null, which drops the context card below.
  const context = usage && {
    perTurnToken: usage.per_turn_token,
    contextWindow: usage.context_window,
  };
  // Its agent has a plan with the provider, and tells itself what that would cost by the piece.
  const isAcp = record?.agent_kind === "acp";
  // A single model with tokens but no cost is enough for hasUnpricedModel: one at 0 with 1200
  // tokens beside one at 1 dollar brings up the note, though the total is not zero. For an ACP
  // agent, the plan note replaces the estimate note, as isEstimate is then false.
  return (
    <div className="custom-scrollbar flex h-full flex-col gap-3 overflow-y-auto p-4 text-sm">
      {context && (
        <UsageCard>
          <ContextWindowUsage {...context} />
          <CompactContextSection {...context} />
        </UsageCard>
      )}
      <UsageCard>
        <h2 className="font-medium">{t(I18nKey.CONVERSATION$TOKEN_USAGE)}</h2>
        {isAcp && <p className="text-muted text-xs">{t(I18nKey.CONVERSATION$PLAN_USAGE_NOTE)}</p>}
        {usage && <TokenRows usage={usage} />}
        {cost !== null && (
          <CostSummary
            cost={cost}
            maxBudget={maxBudget}
            tokens={usage ? countTokens(usage) : 0}
            hasUnpricedModel={breakdown.some((model) =>
              isZeroCostWithTokens(model.accumulatedCost, countTokens(model.usage)),
            )}
            isEstimate={!isAcp}
          />
        )}
        <ModelUsageBreakdown models={breakdown} />
      </UsageCard>
      <ProviderBalanceCard />
    </div>
  );
}
