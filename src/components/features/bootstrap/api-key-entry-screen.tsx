/*
 * Asks for the session key of the server at the page's own origin and tries it before keeping it.
 * The form hands its values to connect, which reads the settings with that key; only when this
 * succeeds is the backend stored and the page reloaded. The outcome goes into one state, from
 * which the form's actions draw the status line and decide whether the button can be used. A
 * failure leaves the stored backends untouched.
 */
import { SettingsClient } from "@velquin/agent-server-client";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import type { BackendFormPayload } from "#/api/backend-health/test-backend-connection.ts";
import { BackendForm } from "#/components/blocks/backends/backend-form.tsx";
import { BackendStatusDot } from "#/components/blocks/backends/backend-status-dot.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { cn } from "#/utils/cn.ts";
import { storeHostingBackend } from "./store-hosting-backend.ts";

const CHECK_TIMEOUT_MS = 5000;

/** Fails unless the server accepts the key. */
async function checkSessionKey(host: string, sessionApiKey: string): Promise<void> {
  // The host and key are passed explicitly, because the typed key is not stored until it has
  // passed this check.
  const options = getAgentServerClientOptions({ host, sessionApiKey, timeout: CHECK_TIMEOUT_MS });
  const settings: unknown = await new SettingsClient(options).getSettings();
  // A web server that doesn't pass the call on answers it with the page, whatever the key.
  if (!isRecord(settings)) throw new Error("No agent server answers at this address.");
}

type CheckResult = { isConnected: boolean; /** For the user. */ message: string };

/** The server that serves this page wants a session key, and has none from us or a wrong one. */
export default function ApiKeyEntryScreen() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const operations = useActiveBackendContext();
  const [result, setResult] = useState<CheckResult | null>(null);

  function describeFailure(error: unknown): string {
    // A 401 means that the server did answer and refused the key, so it gets a message of its own;
    // other failures count as a failed connection.
    if (isSdkHttpStatusError(error, 401)) return t(I18nKey.AUTH$INVALID_KEY);
    const reason = getApiErrorMessage(error, error instanceof Error ? error.message : "");
    // An empty reason is dropped together with its colon: "Failed" and "timeout" give "Failed:
    // timeout", while "Failed" alone stays "Failed".
    return [t(I18nKey.AUTH$CONNECTION_FAILED), reason].filter(Boolean).join(": ");
  }

  async function connect(backend: BackendFormPayload, signal: AbortSignal) {
    // The last outcome goes first, so that an old error doesn't stand beside a running check.
    setResult(null);
    try {
      await checkSessionKey(backend.host, backend.apiKey);
    } catch (error) {
      // A submission that was given up reports nothing, since its message would belong to no
      // current attempt.
      if (!signal.aborted) setResult({ isConnected: false, message: describeFailure(error) });
      return;
    }
    // The check isn't given the signal and can still succeed after an abort. Without this line, an
    // abandoned key would be stored and the page reloaded.
    if (signal.aborted) return;
    // Set before the reload, because the button has to stay disabled even after isSubmitting has
    // turned false.
    setResult({ isConnected: true, message: t(I18nKey.ONBOARDING$BACKEND_STATUS_CONNECTED) });
    // Storing has to come before the reload, which drops the typed key along with the rest of the
    // page's state. The kind stands after the spread, so it wins over one in the form's values.
    storeHostingBackend({ ...backend, kind: "local" }, operations);
    window.location.reload();
  }

  return (
    <main
      data-testid="api-key-entry-screen"
      className="bg-tavrel-base flex min-h-full items-center justify-center py-6"
    >
      <ModalBody width="md" className={cn(MODAL_MAX_WIDTH_VIEWPORT, "items-stretch")}>
        <h1 className={modalTitleClassName}>{t(I18nKey.BACKEND$ADD_TITLE)}</h1>
        <BackendForm
          mode="add"
          backend={{ host: window.location.origin }}
          testIdRoot="api-key-entry"
          hostReadOnly
          requireApiKey
          onSubmitOverride={connect}
          renderActions={({ canSubmit, isSubmitting, testIdRoot }) => {
            // Once connected, the page is about to load anew.
            const isBusy = isSubmitting || result?.isConnected;
            return (
              <div className="flex flex-col gap-6">
                {result && (
                  <p
                    data-testid={`${testIdRoot}-status`}
                    className="flex items-baseline gap-2 text-sm"
                  >
                    <BackendStatusDot isConnected={result.isConnected} />
                    <span
                      role="alert"
                      className={cn(
                        "min-w-0 wrap-break-word",
                        result.isConnected ? "text-status-success" : "text-status-error",
                      )}
                    >
                      {result.message}
                    </span>
                  </p>
                )}
                <BrandButton
                  testId={`${testIdRoot}-submit`}
                  variant="secondary"
                  type="submit"
                  className="w-full"
                  isDisabled={!canSubmit || isBusy}
                >
                  {t(isBusy ? I18nKey.ONBOARDING$BACKEND_STATUS_CHECKING : I18nKey.BACKEND$CONNECT)}
                </BrandButton>
              </div>
            );
          }}
        />
      </ModalBody>
    </main>
  );
}
