/*
 * Turns the state of a device-flow sign-in into what the user sees: nothing, a spinner, a wait
 * with a link and a way out, or an error with another try. It keeps no state of its own.
 * DeviceFlowAuth passes the state down, and the two callbacks lead back to its cancelSignIn and
 * signIn, whose effect arrives here as a new state.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import type { DeviceFlowState } from "#/hooks/backends/use-device-flow.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

type DeviceFlowStatusContentProps = {
  state: DeviceFlowState;
  testIdRoot: string;
  /**
   * Offered in the waiting step alone; while the sign-in is still starting, this content has no
   * button.
   */
  onCancel: () => void;
  /**
   * Has to run straight from the click. DeviceFlowAuth passes its signIn, which opens the sign-in
   * window before it awaits anything, and browsers tend to block windows that open outside a
   * user's gesture.
   */
  onRetry: () => void;
};

/** How a sign-in goes, and what the user can do about it. */
export function DeviceFlowStatusContent({
  state,
  testIdRoot,
  onCancel,
  onRetry,
}: DeviceFlowStatusContentProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // There is no default: a status without a case here would leave the switch and show nothing.
  switch (state.status) {
    case "idle":
      // DeviceFlowAuth shows its own sign-in button in this state.
      return null;
    case "starting":
      return (
        <div
          role="status"
          data-testid={`${testIdRoot}-auth-starting`}
          className="flex items-center justify-center gap-3 text-sm"
        >
          <LoadingSpinner size="small" />
          {t(I18nKey.BACKEND$AUTH_STARTING)}
        </div>
      );
    case "awaiting_authorization": {
      // When this is empty, the whole hint about opening the page by hand goes, not just the link.
      const { verificationUrl } = state;
      return (
        <div data-testid={`${testIdRoot}-auth-awaiting`} className="flex flex-col gap-4 text-sm">
          <div role="status" className="flex flex-col gap-3">
            <p className="flex items-center justify-center gap-3">
              <LoadingSpinner size="small" />
              {t(I18nKey.BACKEND$AUTH_AWAITING)}
            </p>
            <p className="text-muted custom-scrollbar max-h-40 overflow-y-auto text-xs">
              {t(I18nKey.BACKEND$AUTH_BROWSER_OPENED)}
              {verificationUrl && (
                <>
                  {" "}
                  {t(I18nKey.BACKEND$AUTH_OPEN_MANUALLY)}{" "}
                  <a
                    href={verificationUrl}
                    target="_blank"
                    rel="noopener noreferrer"
                    className="break-all underline underline-offset-2"
                  >
                    {verificationUrl}
                  </a>
                </>
              )}
            </p>
          </div>
          <BrandButton
            testId={`${testIdRoot}-auth-cancel`}
            type="button"
            variant="secondary"
            className="w-full"
            onClick={onCancel}
          >
            {t(I18nKey.BACKEND$AUTH_CANCEL)}
          </BrandButton>
        </div>
      );
    }
    case "error":
      return (
        <div className="flex flex-col gap-4">
          <ErrorAlert
            testId={`${testIdRoot}-auth-error`}
            className="custom-scrollbar max-h-40 overflow-y-auto"
          >
            {state.error}
          </ErrorAlert>
          <BrandButton
            testId={`${testIdRoot}-auth-retry`}
            type="button"
            variant="secondary"
            className="w-full"
            onClick={onRetry}
          >
            {t(I18nKey.BACKEND$AUTH_RETRY)}
          </BrandButton>
        </div>
      );
  }
}
