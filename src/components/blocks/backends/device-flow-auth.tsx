import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { useDeviceFlow } from "#/hooks/backends/use-device-flow.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { normalizeHost } from "#/utils/backends/backend-host.ts";
import { openSignInWindow } from "#/utils/backends/open-sign-in-window.ts";
import { cn } from "#/utils/cn.ts";
import { DeviceFlowStatusContent } from "./device-flow-status-content.tsx";

type DeviceFlowAuthProps = {
  /** The cloud's address, as the user typed it. */
  host: string;
  /** Gets the key for the cloud's API, once. */
  onSuccess: (accessToken: string) => void;
  testIdRoot: string;
  isDisabled?: boolean;
  idleButtonLabel?: string;
  /** Shown in place of the label, which then only names the button. */
  idleButtonContent?: ReactNode;
  /** Above and below the button, as long as nobody signs in. */
  idleDescription?: ReactNode;
  idleFooter?: ReactNode;
  className?: string;
  buttonClassName?: string;
  buttonVariant?: "primary" | "secondary" | "tertiary" | "unstyled";
  /** Where it tells how the sign-in goes. */
  statusDisplay?: "inline" | "modal";
  /** The screen where the user signs in, for analytics. */
  analyticsSource?: string;
};

function canSignInAt(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { username, password } = new URL(address);
  return !username && !password;
}

/** The button takes the place of the "Cancel" or "Try again" that had the focus. */
const takeFocus = (button: HTMLButtonElement | null) => button?.focus();

/** Signs in to a cloud, whose page asks the user in a window of its own. */
export function DeviceFlowAuth({
  host,
  onSuccess,
  testIdRoot,
  isDisabled = false,
  idleButtonLabel,
  idleButtonContent,
  idleDescription,
  idleFooter,
  className,
  buttonClassName,
  buttonVariant = "primary",
  statusDisplay = "inline",
  analyticsSource,
}: DeviceFlowAuthProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { state, start, cancel } = useDeviceFlow();
  const [wasCancelled, setWasCancelled] = useState(false);

  async function signIn() {
    const address = normalizeHost(host);
    if (!canSignInAt(address)) return;
    setWasCancelled(false);
    const accessToken = await start(address, openSignInWindow(), analyticsSource);
    if (accessToken) onSuccess(accessToken);
  }

  function cancelSignIn() {
    setWasCancelled(true);
    cancel();
  }

  const label = idleButtonLabel ?? t(I18nKey.BACKEND$LOGIN_WITH_VELQUIN);
  const button = {
    type: "button",
    onClick: () => void signIn(),
    ref: wasCancelled ? takeFocus : undefined,
    className: buttonClassName,
    children: idleButtonContent ?? label,
  } as const;
  const ariaLabel = idleButtonContent ? label : undefined;
  const buttonTestId = `${testIdRoot}-login-button`;

  const status = (
    <DeviceFlowStatusContent
      state={state}
      testIdRoot={testIdRoot}
      onCancel={cancelSignIn}
      onRetry={() => void signIn()}
    />
  );
  return (
    <div
      data-testid={`${testIdRoot}-device-flow`}
      className={cn("flex w-full min-w-0 flex-col gap-4", className)}
    >
      {state.status === "idle" && (
        <>
          {idleDescription}
          {buttonVariant === "unstyled" ? (
            <button
              {...button}
              data-testid={buttonTestId}
              aria-label={ariaLabel}
              title={ariaLabel}
              disabled={isDisabled}
            />
          ) : (
            <BrandButton
              {...button}
              variant={buttonVariant}
              testId={buttonTestId}
              ariaLabel={ariaLabel}
              isDisabled={isDisabled}
            />
          )}
          {idleFooter}
        </>
      )}
      {statusDisplay === "inline" && status}
      {statusDisplay === "modal" && state.status !== "idle" && (
        <ModalBackdrop
          aria-label={t(I18nKey.BACKEND$LOGIN_WITH_VELQUIN)}
          onClose={cancelSignIn}
          closeOnBackdropClick={false}
        >
          <ModalBody
            testID={`${testIdRoot}-auth-modal`}
            width="sm"
            className={cn(MODAL_MAX_WIDTH_VIEWPORT, "items-stretch")}
          >
            {status}
          </ModalBody>
        </ModalBackdrop>
      )}
    </div>
  );
}
