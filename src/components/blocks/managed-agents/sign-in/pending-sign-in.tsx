/*
 * Shows a sign-in that has begun in another window and lets the user finish it by hand. The user
 * can open the provider's page again, or paste the address that the page sent them to, which goes
 * to onComplete when the form is submitted. The typed address is the only local state; whether the
 * attempt is being completed, and when this panel goes away, is up to the parent.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { DravSignInStart } from "#/api/drav/drav-records.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

type PendingSignInProps = {
  /**
   * Supplies the address for the link, and tells whether the provider's page can lead back here.
   */
  pending: DravSignInStart;
  isCompleting: boolean;
  /** Gets the address as the user pasted it. */
  onComplete: (returnAddress: string) => void;
  /**
   * Stays available while a pasted address is being completed, so the user isn't stuck waiting for
   * it.
   */
  onCancel: () => void;
};

/** While the user signs in at the provider's page, which may not find its way back here. */
export function PendingSignIn({ pending, isCompleting, onComplete, onCancel }: PendingSignInProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [returnAddress, setReturnAddress] = useState("");
  const canComplete = returnAddress.trim() !== "" && !isCompleting;
  // Only an explicit false counts. When returnsHere is missing, the user gets the ordinary text
  // and not the warning that the return page won't load.
  const isStranded = pending.returnsHere === false;
  return (
    <form
      data-testid="digitalocean-pending-sign-in"
      className="border-border flex w-full flex-col gap-3 rounded-lg border p-3"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page, losing the
        // pending attempt from view.
        event.preventDefault();
        if (canComplete) onComplete(returnAddress);
      }}
    >
      <p role="status" className="text-muted text-xs">
        <span className={isStranded ? "text-feedback-warning" : undefined}>
          {t(isStranded ? I18nKey.DO_AGENTS$RETURN_WONT_LOAD : I18nKey.DO_AGENTS$FINISH_ON_DO)}
        </span>{" "}
        <a
          href={pending.authorizeUrl}
          target="_blank"
          rel="noopener noreferrer"
          className="text-contrast underline underline-offset-2"
        >
          {t(I18nKey.DO_AGENTS$OPEN_SIGN_IN_AGAIN)}
        </a>
      </p>
      <SettingsInput
        testId="digitalocean-return-address"
        name="digitalocean-return-address"
        autoComplete="off"
        label={t(I18nKey.DO_AGENTS$PASTE_RETURN_LABEL)}
        value={returnAddress}
        onChange={setReturnAddress}
      />
      <div className="flex flex-wrap gap-2">
        <BrandButton
          testId="digitalocean-finish-sign-in"
          type="submit"
          variant="secondary"
          isDisabled={!canComplete}
          startContent={isCompleting && <LoadingSpinner size="small" />}
        >
          {t(I18nKey.DO_AGENTS$FINISH_SIGN_IN)}
        </BrandButton>
        <BrandButton
          testId="digitalocean-cancel-sign-in"
          type="button"
          variant="secondary"
          onClick={onCancel}
        >
          {t(I18nKey.BUTTON$CANCEL)}
        </BrandButton>
      </div>
    </form>
  );
}
