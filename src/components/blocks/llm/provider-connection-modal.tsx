/*
 * Shows a dialog that takes a name, a provider, a key and an optional base URL and hands them to
 * the create mutation as a new provider connection. The typed values live in the state of the
 * inner dialog. A submit goes through save, which trims them, waits for the request and reports
 * the outcome in a toast. On success the caller gets the new connection before the dialog is
 * closed; on failure the dialog stays open with what was typed.
 */
import type { ProviderConnection } from "@velquin/agent-server-client";
import { type FormEvent, useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { useCreateProviderConnection } from "#/hooks/llm-profiles/use-create-provider-connection.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayRequestErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";
import { ProviderInput } from "./provider-input.tsx";

type ProviderConnectionModalProps = {
  isCreate: boolean;
  onClose: () => void;
  /**
   * Gets the connection that the mutation returned, before onClose runs; not called when the
   * request fails.
   */
  onSaved?: (connection: ProviderConnection) => void;
};

/** Adds a key that several LLM profiles can share. */
export function ProviderConnectionModal({ isCreate, ...props }: ProviderConnectionModalProps) {
  // The state of the fields belongs to the inner component, so it goes when isCreate turns false,
  // and the next opening starts with empty fields, the key included.
  return isCreate ? <CreateConnectionDialog {...props} /> : null;
}

function CreateConnectionDialog({
  onClose,
  onSaved,
}: Omit<ProviderConnectionModalProps, "isCreate">) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Ties the save button to the form: it stands in the dialog's footer, outside of the form
  // element, and would submit nothing without this id.
  const formId = useId();
  const nameRef = useRef<HTMLInputElement>(null);
  const [name, setName] = useState("");
  const [provider, setProvider] = useState<string | null>(null);
  const [apiKey, setApiKey] = useState("");
  const [baseUrl, setBaseUrl] = useState("");
  const { mutateAsync: create, isPending } = useCreateProviderConnection();
  // Blanks alone don't count, since the values are trimmed before they are sent: a key of three
  // spaces leaves the form invalid. The base URL isn't tested because it may stay empty.
  const isValid = Boolean(name.trim() && provider && apiKey.trim());

  async function save(event: FormEvent) {
    event.preventDefault();
    // The dialog may stand inside of another form.
    event.stopPropagation();
    // Repeats the conditions of the save button, so that a submit which gets here by another way
    // sends no half-filled values and no second request while one is pending. The test of provider
    // also narrows its type for the call below, which isValid can't do.
    if (!isValid || !provider || isPending) return;
    try {
      // A base URL that is blank after trimming goes out as null and not as an empty string.
      const connection = await create({
        display_name: name.trim(),
        provider,
        api_key: apiKey.trim(),
        base_url: baseUrl.trim() || null,
      });
      displaySuccessToast(
        t(I18nKey.SETTINGS$PROVIDER_CONNECTION_CREATED, { name: connection.display_name }),
      );
      onSaved?.(connection);
      onClose();
    } catch (error) {
      displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC));
    }
  }

  return (
    <SettingsDialog
      isOpen
      title={t(I18nKey.SETTINGS$PROVIDER_CONNECTION_ADD_TITLE)}
      testId="provider-connection-modal"
      initialFocusRef={nameRef}
      onClose={() => {
        // While the request runs, closing is ignored here just as the cancel button is disabled,
        // so that a failure still finds the dialog with its values.
        if (!isPending) onClose();
      }}
      footer={
        <>
          <BrandButton type="button" variant="secondary" isDisabled={isPending} onClick={onClose}>
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
          <BrandButton
            testId="save-provider-connection"
            type="submit"
            form={formId}
            variant="primary"
            isDisabled={isPending || !isValid}
            aria-busy={isPending}
            ariaLabel={t(I18nKey.BUTTON$SAVE)}
          >
            {isPending ? <LoadingSpinner size="small" /> : t(I18nKey.BUTTON$SAVE)}
          </BrandButton>
        </>
      }
    >
      <form id={formId} onSubmit={save} autoComplete="off" className="flex flex-col gap-4">
        <SettingsInput
          testId="provider-connection-name"
          ref={nameRef}
          type="text"
          label={t(I18nKey.SETTINGS$NAME)}
          value={name}
          onChange={setName}
          required
        />
        <ProviderInput
          testId="provider-connection-provider"
          label={t(I18nKey.SETTINGS$PROVIDER_CONNECTION_PROVIDER)}
          provider={provider}
          onChange={setProvider}
          isForKey
        />
        <SettingsInput
          testId="provider-connection-key"
          type="password"
          label={t(I18nKey.SETTINGS_FORM$API_KEY)}
          value={apiKey}
          onChange={setApiKey}
          required
        />
        <SettingsInput
          testId="provider-connection-base-url"
          type="text"
          label={t(I18nKey.SETTINGS$BASE_URL)}
          value={baseUrl}
          onChange={setBaseUrl}
          placeholder="https://llm.example.com/v1"
          showOptionalTag
        />
      </form>
    </SettingsDialog>
  );
}
