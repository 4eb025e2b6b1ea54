/*
 * Lays out the ways to sign in and shows how far an attempt has come. All the work and its state
 * belong to the signIn object that the parent passes in; the only state kept here is whether the
 * token form is unfolded. Where OAuth is available, its button comes first and the token form
 * hides behind a toggle, otherwise the token form is shown at once as the main way. An OAuth
 * attempt that has begun adds a panel to finish or cancel it, and errors from either way end up in
 * the same alert.
 */
import { ChevronDown } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { DravAuthState } from "#/api/drav/drav-records.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SvgDigitaloceanLogo } from "#/components/shared/digitalocean-logo.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import type { DravSignIn } from "#/hooks/drav/use-drav-sign-in.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { statusToneBannerClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";
import { PendingSignIn } from "./pending-sign-in.tsx";
import { TokenForm } from "./token-form.tsx";

type ManagedAgentsSignInProps = {
  /** Missing when it couldn't be read. */
  authState?: DravAuthState;
  /**
   * Comes from useDravSignIn, which the parent has to call, so an attempt can outlive this
   * component if the parent stays mounted.
   */
  signIn: DravSignIn;
  /**
   * Without it there is no Cancel button. It leaves this screen, whereas the Cancel inside the
   * pending panel ends the attempt.
   */
  onCancel?: () => void;
  showBranding?: boolean;
};

/**
 * Ties the toggle's aria-controls to the form it unfolds; TokenForm uses it as its test id too.
 */
const TOKEN_FORM_ID = "digitalocean-token-form";

/** Signs in to the provider of managed agents, at its own page or with a token. */
export function ManagedAgentsSignIn({
  authState,
  signIn,
  onCancel,
  showBranding = true,
}: ManagedAgentsSignInProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Closing the form unmounts it, and a half-typed token goes with it, since TokenForm keeps that
  // in its own state. Ignored when OAuth isn't available, as the form is then shown regardless.
  const [isTokenFormOpen, setIsTokenFormOpen] = useState(false);
  // isSigningIn without a pendingSignIn means that an attempt is under way with nothing yet to
  // finish or cancel, and the token form is blocked for that time. Once pendingSignIn is there, a
  // token may be saved in its place, while the OAuth button stays disabled for as long as
  // isSigningIn holds.
  const { pendingSignIn, isSigningIn, isSavingToken, error } = signIn;
  // An authState that couldn't be read counts as no OAuth, which leaves the token form as the way
  // in rather than a button that may not work.
  const canUseOAuth = authState?.canUseOAuth ?? false;

  return (
    <div
      data-testid="managed-agents-sign-in"
      className="flex w-full min-w-0 flex-col items-center gap-4"
    >
      {showBranding && (
        <div className="border-border bg-surface-raised rounded-xl border p-3">
          <SvgDigitaloceanLogo />
        </div>
      )}
      <div className="flex flex-col gap-1 text-center text-sm">
        <h3 className="text-contrast font-medium">{t(I18nKey.DO_AGENTS$SIGN_IN_TITLE)}</h3>
        <p className="text-muted">{t(I18nKey.DO_AGENTS$SIGN_IN_DESCRIPTION)}</p>
      </div>
      {authState?.active?.isExpired && (
        <p className={cn(statusToneBannerClassName.warning, "w-full rounded-md p-3 text-sm")}>
          {t(I18nKey.BACKEND$DIGITALOCEAN_EXPIRED)}
        </p>
      )}
      {canUseOAuth && (
        <BrandButton
          testId="digitalocean-sign-in"
          type="button"
          variant="primary"
          className="w-full"
          isDisabled={isSigningIn || isSavingToken}
          startContent={isSigningIn && <LoadingSpinner size="small" />}
          onClick={signIn.signInWithOAuth}
        >
          {t(
            isSigningIn
              ? I18nKey.BACKEND$DIGITALOCEAN_SIGNING_IN
              : I18nKey.BACKEND$DIGITALOCEAN_SIGN_IN,
          )}
        </BrandButton>
      )}
      {pendingSignIn && (
        <PendingSignIn
          pending={pendingSignIn}
          isCompleting={signIn.isCompletingSignIn}
          onComplete={signIn.completeSignIn}
          onCancel={signIn.cancelSignIn}
        />
      )}
      {canUseOAuth && (
        <button
          type="button"
          data-testid="digitalocean-token-toggle"
          aria-expanded={isTokenFormOpen}
          aria-controls={TOKEN_FORM_ID}
          onClick={() => setIsTokenFormOpen(!isTokenFormOpen)}
          className="text-muted hover:text-contrast flex cursor-pointer items-center gap-1 self-start text-sm"
        >
          {t(I18nKey.DO_AGENTS$USE_TOKEN_INSTEAD)}
          <ChevronDown
            aria-hidden
            className={cn("size-4 transition-transform", isTokenFormOpen && "rotate-180")}
          />
        </button>
      )}
      {(isTokenFormOpen || !canUseOAuth) && (
        <TokenForm
          id={TOKEN_FORM_ID}
          isMainWay={!canUseOAuth}
          isSaving={isSavingToken}
          isBlocked={isSigningIn && !pendingSignIn}
          onSave={signIn.saveToken}
        />
      )}
      {error && (
        <ErrorAlert testId="digitalocean-sign-in-error" className="w-full">
          {error}
        </ErrorAlert>
      )}
      {onCancel && (
        <BrandButton type="button" variant="secondary" onClick={onCancel}>
          {t(I18nKey.BUTTON$CANCEL)}
        </BrandButton>
      )}
    </div>
  );
}
