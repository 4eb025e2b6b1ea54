/*
 * Signs an agent server in to a subscription by a device code. Connecting fetches a challenge,
 * opens its address in a new tab and shows the user code; a timer then polls until the server
 * reports the connection. The challenge held in state drives this: while it is set and nothing
 * stops the waiting, an effect plans one poll after another. A failed poll stops the timer but
 * keeps the challenge, so the user can check by button, cancel or connect anew. The card is keyed
 * by backend, so a switch discards the challenge and its timer.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import type { DeviceChallenge } from "#/api/llm-subscription-service.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { CopyToClipboardButton } from "#/components/shared/buttons/copy-to-clipboard-button.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import {
  useLogoutOpenAISubscription,
  useOpenAISubscriptionStatus,
  usePollOpenAISubscriptionLogin,
  useStartOpenAISubscriptionLogin,
} from "#/hooks/llm-profiles/use-openai-subscription.ts";
import { useCopyToClipboard } from "#/hooks/page/use-copy-to-clipboard.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";

const DEFAULT_POLL_INTERVAL_SECONDS = 5;
const MIN_POLL_INTERVAL_SECONDS = 1;

/**
 * The complete address, where there is one, already carries the user code, so the user needn't
 * type it. The tab opened on connecting and the link in the box both use this choice.
 */
const getVerificationAddress = (challenge: DeviceChallenge) =>
  challenge.verificationUriComplete ?? challenge.verificationUri;

/** Connects the agent server with the user's ChatGPT subscription. */
export function OpenAISubscriptionAuthCard({ isDisabled = false }: { isDisabled?: boolean }) {
  // A sign-in belongs to the agent server that began it.
  return <AuthCard key={getBackendScopeKey(useActiveBackend())} isDisabled={isDisabled} />;
}

/**
 * The order matters: loading and failure are told apart first, since in both cases a missing
 * status would otherwise read as "disconnected".
 */
function StatusLine() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: status, isLoading, isError } = useOpenAISubscriptionStatus();
  if (isLoading) return t(I18nKey.SETTINGS$SUBSCRIPTION_STATUS_CHECKING);
  if (isError) return t(I18nKey.SETTINGS$SUBSCRIPTION_STATUS_UNAVAILABLE);
  if (!status?.connected) return t(I18nKey.SETTINGS$SUBSCRIPTION_STATUS_DISCONNECTED);
  return (
    <>
      {t(I18nKey.SETTINGS$SUBSCRIPTION_STATUS_CONNECTED)}
      {status.accountEmail && (
        <span className="text-muted block">
          {t(I18nKey.SETTINGS$SUBSCRIPTION_ACCOUNT, { account: status.accountEmail })}
        </span>
      )}
    </>
  );
}

function AuthCard({ isDisabled }: { isDisabled: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: status } = useOpenAISubscriptionStatus();
  // An unknown status, loading or failed, counts as not connected, so the user can still start a
  // sign-in.
  const isConnected = status?.connected ?? false;
  const [challenge, setChallenge] = useState<DeviceChallenge | null>(null);
  const start = useStartOpenAISubscriptionLogin();
  const poll = usePollOpenAISubscriptionLogin();
  const logout = useLogoutOpenAISubscription();
  /** The user has asked, and waits for the answer. The page's own questions disturb nobody. */
  const [isChecking, setIsChecking] = useState(false);
  // A poll started by the timer is left out on purpose: counting `poll.isPending` would disable
  // the buttons briefly at every interval.
  const isBusy = isDisabled || start.isPending || logout.isPending || isChecking;

  const reportConnectError = () =>
    displayErrorToast(t(I18nKey.SETTINGS$SUBSCRIPTION_CONNECT_ERROR));

  // Clearing the challenge ends the polling and hides the code. The reset also removes a poll's
  // error, which would otherwise outlive the challenge it belongs to.
  function forgetChallenge() {
    setChallenge(null);
    poll.reset();
  }

  function connect() {
    start.mutate(undefined, {
      onSuccess(begun) {
        // An error left from an earlier poll would keep `isWaiting` false, and the new challenge
        // would never be polled by the timer.
        poll.reset();
        setChallenge(begun);
        // This runs after the server's answer, not directly in the click, so a browser may block
        // the new tab. The link in the box leads to the same address.
        window.open(getVerificationAddress(begun), "_blank", "noopener,noreferrer");
      },
      onError: reportConnectError,
    });
  }

  // Used by the timer and by the finish button alike. An answer of "not connected" changes nothing
  // here: the challenge stays, and the end of the request lets the effect plan the next poll.
  function askWhetherConnected({ deviceCode }: DeviceChallenge) {
    poll.mutate(deviceCode, {
      onSuccess({ connected }) {
        if (!connected) return;
        setChallenge(null);
        displaySuccessToast(t(I18nKey.SETTINGS$SUBSCRIPTION_CONNECTED_TOAST));
      },
      onError: reportConnectError,
      // Runs after success and failure alike, so the buttons can't stay disabled when a check
      // fails.
      onSettled: () => setIsChecking(false),
    });
  }

  function disconnect() {
    logout.mutate(undefined, {
      onSuccess() {
        // A challenge may still be open while the status says connected. Left in place, it would
        // be polled again as soon as the status turns to disconnected.
        forgetChallenge();
        displaySuccessToast(t(I18nKey.SETTINGS$SUBSCRIPTION_DISCONNECTED_TOAST));
      },
      onError: () => displayErrorToast(t(I18nKey.ERROR$GENERIC)),
    });
  }

  // One question at a time: the next one is planned when the last was answered, and none after a failure.
  const isWaiting = !isConnected && !isDisabled && !poll.isPending && !poll.isError;
  // The timer thus calls the function of the latest render, and the effect needn't list it as a
  // dependency, which would restart the timer on every render.
  const askAgain = useEffectEvent(askWhetherConnected);
  // Sending a poll turns `isWaiting` false, and an answer without an error turns it true again,
  // which starts the next timer. After a failure it stays false until a new poll or a reset clears
  // the error, so a check by button that gets an answer also revives the timer.
  useEffect(() => {
    if (!challenge || !isWaiting) return;
    // A missing interval gives 5 seconds, 0 is raised to 1, and 8 stays 8. The lower bound keeps a
    // zero or negative interval from causing polls without a pause.
    const seconds = Math.max(
      challenge.intervalSeconds ?? DEFAULT_POLL_INTERVAL_SECONDS,
      MIN_POLL_INTERVAL_SECONDS,
    );
    const timer = setTimeout(() => askAgain(challenge), seconds * 1000);
    // Stops the planned poll when the challenge is dropped or replaced, when the card goes away,
    // and when the user's own check starts first, so the two don't overlap.
    return () => clearTimeout(timer);
  }, [challenge, isWaiting]);

  return (
    <section
      data-testid="openai-subscription-card"
      className="border-border-subtle flex flex-col gap-4 rounded-xl border p-4"
    >
      <header className="flex flex-col gap-1">
        <h3 className="text-contrast text-sm font-medium">
          {t(I18nKey.SETTINGS$SUBSCRIPTION_CARD_TITLE)}
        </h3>
        <p className="text-muted text-xs">{t(I18nKey.SETTINGS$SUBSCRIPTION_CARD_DESCRIPTION)}</p>
      </header>
      <div role="status" className="text-sm wrap-anywhere">
        <StatusLine />
      </div>
      {challenge && <ChallengeBox challenge={challenge} />}
      <div className="flex flex-wrap gap-2">
        {isConnected ? (
          <BrandButton
            testId="disconnect-subscription"
            type="button"
            variant="secondary"
            isDisabled={isBusy}
            onClick={disconnect}
          >
            {t(I18nKey.SETTINGS$SUBSCRIPTION_DISCONNECT)}
          </BrandButton>
        ) : (
          <BrandButton
            testId="connect-subscription"
            type="button"
            variant={challenge ? "secondary" : "primary"}
            isDisabled={isBusy}
            onClick={connect}
          >
            {t(I18nKey.SETTINGS$SUBSCRIPTION_CONNECT)}
          </BrandButton>
        )}
        {challenge && (
          <>
            <BrandButton
              testId="finish-subscription-sign-in"
              type="button"
              variant="primary"
              isDisabled={isBusy}
              onClick={() => {
                // Set here and not in the shared function, so that only a check asked for by the
                // user disables the buttons.
                setIsChecking(true);
                askWhetherConnected(challenge);
              }}
            >
              {t(I18nKey.SETTINGS$SUBSCRIPTION_FINISH_SIGN_IN)}
            </BrandButton>
            <BrandButton
              testId="cancel-subscription-sign-in"
              type="button"
              variant="secondary"
              isDisabled={isBusy}
              onClick={forgetChallenge}
            >
              {t(I18nKey.BUTTON$CANCEL)}
            </BrandButton>
          </>
        )}
      </div>
    </section>
  );
}

/**
 * Shown for as long as there is a challenge, also after a failed poll, so the code stays at hand
 * for another try.
 */
function ChallengeBox({ challenge }: { challenge: DeviceChallenge }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { isCopied, copy } = useCopyToClipboard(challenge.userCode);
  return (
    <div className="bg-surface-raised flex flex-col items-start gap-3 rounded-lg p-3 text-sm">
      <p>{t(I18nKey.SETTINGS$SUBSCRIPTION_DEVICE_INSTRUCTIONS)}</p>
      <div className="flex max-w-full items-center gap-2">
        <code
          data-testid="subscription-user-code"
          className="text-contrast min-w-0 font-mono text-lg tracking-widest wrap-anywhere select-all"
        >
          {challenge.userCode}
        </code>
        <CopyToClipboardButton mode={isCopied ? "copied" : "copy"} onClick={copy} />
      </div>
      <a
        href={getVerificationAddress(challenge)}
        target="_blank"
        rel="noopener noreferrer"
        className="underline underline-offset-2"
      >
        {t(I18nKey.SETTINGS$SUBSCRIPTION_OPEN_LOGIN)}
      </a>
      <p className="text-muted text-xs">{t(I18nKey.SETTINGS$SUBSCRIPTION_PENDING_TOAST)}</p>
    </div>
  );
}
