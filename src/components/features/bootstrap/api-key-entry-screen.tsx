import { SettingsClient } from "@velquin/agent-server-client";
import { type FormEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { cn } from "#/utils/cn.ts";
import { BackendStatusDot } from "#/components/blocks/backends/backend-status-dot.tsx";
import { storeHostingBackend } from "./store-hosting-backend.ts";

const CHECK_TIMEOUT_MS = 5000;

/** Fails unless the server accepts the key. */
async function checkSessionKey(host: string, sessionApiKey: string): Promise<void> {
  const options = getAgentServerClientOptions({ host, sessionApiKey, timeout: CHECK_TIMEOUT_MS });
  const settings: unknown = await new SettingsClient(options).getSettings();
  // A web server that doesn't pass the call on answers it with the page, whatever the key.
  if (!isRecord(settings)) throw new Error("No agent server answers at this address.");
}

type Check =
  | { status: "idle" | "checking" }
  | { status: "connected" | "failed"; /** For the user. */ message: string };

/** The server that serves this page wants a session key, and has none from us or a wrong one. */
export default function ApiKeyEntryScreen() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const operations = useActiveBackendContext();
  const [name, setName] = useState("");
  const [isNameTouched, setIsNameTouched] = useState(false);
  const [apiKey, setApiKey] = useState("");
  const [check, setCheck] = useState<Check>({ status: "idle" });
  const host = window.location.origin;
  const fields = { name: name.trim(), host, apiKey: apiKey.trim(), kind: "local" } as const;
  const isConnected = check.status === "connected";
  // Once connected, the page is about to load anew.
  const isBusy = isConnected || check.status === "checking";

  function describeFailure(error: unknown): string {
    if (isSdkHttpStatusError(error, 401)) return t(I18nKey.AUTH$INVALID_KEY);
    const reason = error instanceof Error ? error.message : String(error);
    return [t(I18nKey.AUTH$CONNECTION_FAILED), reason].filter(Boolean).join(": ");
  }

  async function connect(event: FormEvent) {
    event.preventDefault();
    setCheck({ status: "checking" });
    try {
      await checkSessionKey(host, fields.apiKey);
    } catch (error) {
      setCheck({ status: "failed", message: describeFailure(error) });
      return;
    }
    setCheck({ status: "connected", message: t(I18nKey.ONBOARDING$BACKEND_STATUS_CONNECTED) });
    storeHostingBackend(fields, operations);
    window.location.reload();
  }

  return (
    <main
      data-testid="api-key-entry-screen"
      className="bg-tavrel-base flex min-h-full items-center justify-center py-6"
    >
      <ModalBody width="md" className={cn(MODAL_MAX_WIDTH_VIEWPORT, "items-stretch")}>
        <h1 className={modalTitleClassName}>{t(I18nKey.BACKEND$ADD_TITLE)}</h1>
        <form
          data-testid="api-key-entry-form"
          className="flex flex-col gap-6"
          onSubmit={(event) => void connect(event)}
        >
          <SettingsInput
            testId="api-key-entry-name"
            name="api-key-entry-name"
            label={t(I18nKey.BACKEND$NAME_LABEL)}
            placeholder="Production"
            showRequiredTag
            value={name}
            onChange={setName}
            onBlur={() => setIsNameTouched(true)}
            error={isNameTouched && !fields.name && t(I18nKey.BACKEND$NAME_REQUIRED)}
          />
          <SettingsInput
            testId="api-key-entry-host"
            name="api-key-entry-host"
            label={t(I18nKey.BACKEND$HOST_LABEL)}
            showRequiredTag
            value={host}
            isDisabled
          />
          <SettingsInput
            testId="api-key-entry-api-key"
            name="api-key-entry-api-key"
            label={t(I18nKey.BACKEND$KEY_LABEL)}
            type="password"
            value={apiKey}
            onChange={setApiKey}
          />
          {"message" in check && (
            <p data-testid="api-key-entry-status" className="flex items-baseline gap-2 text-sm">
              <BackendStatusDot isConnected={isConnected} />
              <span
                role="alert"
                className={cn(
                  "min-w-0 wrap-break-word",
                  isConnected ? "text-status-success" : "text-status-error",
                )}
              >
                {check.message}
              </span>
            </p>
          )}
          <BrandButton
            testId="api-key-entry-submit"
            variant="secondary"
            type="submit"
            className="w-full"
            isDisabled={!fields.name || !fields.apiKey || isBusy}
          >
            {t(isBusy ? I18nKey.ONBOARDING$BACKEND_STATUS_CHECKING : I18nKey.BACKEND$CONNECT)}
          </BrandButton>
        </form>
      </ModalBody>
    </main>
  );
}
