/*
 * A form that creates a webhook and hands it to its parent. The inputs keep their own values,
 * which are read from the form element only on submitting; the state holds no more than the error
 * text and whether a request is running. The browser checks required fields and patterns first,
 * and submit runs only when they fit. After a success the form stays locked, so the parent has to
 * take it away or mount a new one.
 */
import { type SubmitEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import {
  WebhookInput,
  WebhookSecretInput,
} from "#/components/blocks/automations/webhook-inputs.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { useCustomWebhookChanges } from "#/hooks/automations/use-custom-webhooks.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { CustomWebhook } from "#/types/automation.ts";
import {
  CUSTOM_WEBHOOK_DEFAULT_EVENT_KEY_EXPR,
  CUSTOM_WEBHOOK_DEFAULT_SIGNATURE_HEADER,
} from "#/utils/automations/custom-webhook-defaults.ts";
import { readFormTexts } from "#/utils/browser/read-form-texts.ts";
import { getRefusalMessage } from "#/utils/errors/api-error-message.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";

type CreateWebhookFormProps = {
  /**
   * The flag tells whether a secret was typed in, so that the parent can tell this apart without
   * seeing the secret.
   */
  onCreated: (webhook: CustomWebhook, isSecretGiven: boolean) => void;
};

export function CreateWebhookForm({ onCreated }: CreateWebhookFormProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { create } = useCustomWebhookChanges();
  const [isCreating, setIsCreating] = useState(false);
  const [error, setError] = useState<string | null>(null);

  // The source has passed its pattern by now: "my-shop" fits, "-shop" doesn't, and the longest is
  // 1 + 48 + 1 = 50 characters, the same as maxLength. Errors of the request end up in the state,
  // so the promise doesn't reject for them.
  async function submit(form: HTMLFormElement): Promise<void> {
    // A second submit while the first is on its way must not create another webhook.
    if (isCreating) return;
    // The defaults stand in for fields that the form doesn't contain, so that trimming always has
    // a string.
    const { name = "", source = "", ...others } = readFormTexts(form);
    const { event_key_expr = "", signature_header = "", webhook_secret = "" } = others;
    setIsCreating(true);
    setError(null);
    try {
      // The secret alone isn't trimmed, as a space changes it. An empty one is left out of the
      // request altogether instead of being sent as "".
      const webhook = await create({
        name: name.trim(),
        source: source.trim(),
        event_key_expr: event_key_expr.trim(),
        signature_header: signature_header.trim(),
        // Every character of it counts.
        ...(webhook_secret && { webhook_secret }),
      });
      // isCreating stays true from here on, which keeps the button disabled until the form is
      // gone.
      onCreated(webhook, webhook_secret !== "");
    } catch (failure) {
      // 409 is the HTTP status for a conflict and gets a text of its own. Otherwise the message of
      // the refusal is shown, or a general one where there is none.
      setError(
        getHttpStatus(failure) === 409
          ? t(I18nKey.AUTOMATIONS$EVENTS$CONFLICT)
          : getRefusalMessage(failure) || t(I18nKey.AUTOMATIONS$EVENTS$CREATE_ERROR),
      );
      // Only a failure unlocks the form again; the inputs still have their values for another try.
      setIsCreating(false);
    }
  }

  return (
    <form
      autoComplete="off"
      aria-label={t(I18nKey.AUTOMATIONS$EVENTS$ADD)}
      onSubmit={(event: SubmitEvent<HTMLFormElement>) => {
        // Without this the browser would send the form itself and load a new page.
        event.preventDefault();
        void submit(event.currentTarget);
      }}
      className="border-border flex flex-col gap-4 rounded-xl border p-4"
    >
      <WebhookInput field="name" required />
      <div className="flex flex-col gap-1.5">
        <SettingsInput
          name="source"
          dir="ltr"
          label={t(I18nKey.AUTOMATIONS$EVENTS$SOURCE)}
          placeholder={t(I18nKey.AUTOMATIONS$EVENTS$SOURCE_PLACEHOLDER)}
          required
          maxLength={50}
          pattern="[a-z0-9]([a-z0-9\-]{0,48}[a-z0-9])?"
          // The browser shows it when the value doesn't fit.
          title={t(I18nKey.AUTOMATIONS$EVENTS$SOURCE_HELP)}
          ariaDescribedBy="event-source-help"
        />
        <p id="event-source-help" className="text-muted text-xs">
          {t(I18nKey.AUTOMATIONS$EVENTS$SOURCE_HELP)}
        </p>
      </div>
      <WebhookInput
        field="event_key_expr"
        required
        defaultValue={CUSTOM_WEBHOOK_DEFAULT_EVENT_KEY_EXPR}
      />
      <WebhookInput
        field="signature_header"
        required
        defaultValue={CUSTOM_WEBHOOK_DEFAULT_SIGNATURE_HEADER}
      />
      <WebhookSecretInput />
      {error && <ErrorAlert>{error}</ErrorAlert>}
      <BrandButton
        type="submit"
        variant="primary"
        className="self-start"
        isDisabled={isCreating}
        aria-busy={isCreating}
      >
        {t(I18nKey.AUTOMATIONS$EVENTS$ADD)}
      </BrandButton>
    </form>
  );
}
