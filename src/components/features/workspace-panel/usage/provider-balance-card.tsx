/*
 * Shows the provider's name, the credits used and, where there is a limit, the credits remaining.
 * The figures come from useLlmBalance, which does not refresh them by itself while they are
 * cached; the button asks for them again. Without a balance to show, the card renders nothing, so
 * its parent can place it unconditionally.
 */
import { RefreshCw } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatDollars } from "#/i18n/format-dollars.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { UsageCard } from "./usage-card.tsx";
import { UsageRow } from "./usage-row.tsx";
import { useLlmBalance } from "./use-llm-balance.ts";

/** The user's account with the model's provider, where the agent server can tell. */
export function ProviderBalanceCard() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: record } = useConversationRecord();
  // Until the record has loaded, its id is undefined and the query stays disabled, as it does on a
  // cloud backend. There is then no balance and no card.
  const { data: balance, isError, isFetching, refetch } = useLlmBalance(record?.id);
  // A failed refresh leaves the earlier balance in the query's data. Checking isError as well
  // hides the card then, instead of showing old figures as current.
  if (!balance || isError) return null;
  const { provider, isFreeTier, limit, limitRemaining, usage } = balance;
  // Compared with null, not tested for truth, so that a remaining credit of 0 still gets its row.
  // Without a limit, the credits used become the emphasised figure.
  const hasLimit = limit !== null && limitRemaining !== null;
  const refreshLabel = t(I18nKey.BUTTON$REFRESH);
  return (
    <UsageCard>
      <div className="flex items-center gap-2">
        <h2 className="flex-1 font-medium">{t(I18nKey.CONVERSATION$PROVIDER_BALANCE)}</h2>
        <span className="text-muted min-w-0 truncate text-xs">
          {isFreeTier ? `${provider} · ${t(I18nKey.CONVERSATION$FREE_TIER)}` : provider}
        </span>
        <button
          type="button"
          aria-label={refreshLabel}
          title={refreshLabel}
          disabled={isFetching}
          onClick={() => void refetch()}
          className={cn(formControlMutedIconButtonClassName, "size-7 shrink-0")}
        >
          <RefreshCw className={cn("size-4", isFetching && "animate-spin")} aria-hidden />
        </button>
      </div>
      <dl>
        {hasLimit && (
          <UsageRow
            label={t(I18nKey.CONVERSATION$CREDITS_REMAINING)}
            value={formatDollars(limitRemaining, 2)}
            className="font-semibold"
          />
        )}
        <UsageRow
          label={t(I18nKey.CONVERSATION$CREDITS_USED)}
          value={formatDollars(usage, 2)}
          className={hasLimit ? "text-muted" : "font-semibold"}
        />
      </dl>
    </UsageCard>
  );
}
