/*
 * Lets the user trust, refresh or remove one marketplace. Granting trust and removing go through a
 * confirmation first, while withdrawing trust and refreshing run at once. The three mutations
 * share one busy state, and `question` holds which confirmation is open. Trust and removal are
 * open only to the owner of a personal marketplace, whereas any marketplace can be refreshed.
 */
import type { Marketplace } from "@velquin/agent-server-client";
import { ShieldCheck, TriangleAlert } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsSwitch } from "#/components/shared/inputs/settings-switch.tsx";
import { ConfirmationModal } from "#/components/shared/modals/confirmation-modal.tsx";
import {
  useRefreshMarketplace,
  useRemoveMarketplace,
  useTrustMarketplace,
} from "#/hooks/marketplaces/use-marketplace-changes.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

/** What can be done with a marketplace. */
export function MarketplaceControls({ marketplace }: { marketplace: Marketplace }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { name, trusted, scope } = marketplace;
  // Outside the personal scope the trust switch still shows the state but is disabled, and the
  // remove button is not rendered.
  const isOwn = scope === "personal";
  // One value for both dialogs, so they can't be open together. Turning the switch on only sets
  // "trust" here: the switch shows `trusted` from the marketplace, so cancelling needs nothing
  // undone.
  const [question, setQuestion] = useState<"trust" | "remove" | null>(null);
  const trust = useTrustMarketplace();
  const refresh = useRefreshMarketplace();
  const remove = useRemoveMarketplace();
  // One pending change locks all the controls, so that a marketplace can't, for example, be
  // refreshed while it is being removed.
  const isBusy = [trust, refresh, remove].some(({ isPending }) => isPending);
  const TrustIcon = trusted ? ShieldCheck : TriangleAlert;
  // Closes the dialog once the mutation has ended, whether it succeeded or failed. Until then the
  // dialog stays open and shows through `isConfirming` that work is under way.
  const endQuestion = { onSettled: () => setQuestion(null) };
  return (
    <div className="flex min-h-10 flex-wrap items-center gap-3">
      <div data-testid="marketplace-trust-control" className="flex items-center gap-2">
        <TrustIcon
          aria-hidden
          className={cn(
            "size-4 shrink-0",
            trusted ? "text-success-soft-foreground" : "text-warning-soft-foreground",
          )}
        />
        <SettingsSwitch
          togglePosition="right"
          isToggled={trusted}
          isDisabled={isBusy || !isOwn}
          onToggle={(isTrusted) =>
            isTrusted ? setQuestion("trust") : trust.mutate({ name, trusted: false })
          }
        >
          {t(I18nKey.MARKETPLACES$TRUSTED_LABEL)}
        </SettingsSwitch>
      </div>
      <BrandButton
        type="button"
        variant="secondary"
        testId="marketplace-refresh"
        isDisabled={isBusy}
        aria-busy={refresh.isPending}
        onClick={() => refresh.mutate(name)}
      >
        {t(I18nKey.BUTTON$REFRESH)}
      </BrandButton>
      {isOwn && (
        <BrandButton
          type="button"
          variant="secondary"
          testId="marketplace-remove"
          isDisabled={isBusy}
          onClick={() => setQuestion("remove")}
        >
          {t(I18nKey.MARKETPLACES$REMOVE)}
        </BrandButton>
      )}
      {question === "trust" && (
        <ConfirmationModal
          text={t(I18nKey.MARKETPLACES$TRUST_CONFIRM, { name })}
          confirmText={t(I18nKey.MARKETPLACES$TRUSTED_LABEL)}
          isConfirming={trust.isPending}
          onConfirm={() => trust.mutate({ name, trusted: true }, endQuestion)}
          onCancel={() => setQuestion(null)}
        />
      )}
      {question === "remove" && (
        <ConfirmationModal
          text={t(I18nKey.MARKETPLACES$REMOVE_CONFIRM, { name })}
          confirmText={t(I18nKey.MARKETPLACES$REMOVE)}
          isDestructive
          isConfirming={remove.isPending}
          // It leaves with the marketplace.
          onConfirm={() => remove.mutate(name, endQuestion)}
          onCancel={() => setQuestion(null)}
        />
      )}
    </div>
  );
}
