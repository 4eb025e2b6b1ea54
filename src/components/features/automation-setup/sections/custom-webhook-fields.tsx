/*
 * Lets the user register a webhook for an event source that isn't among the known ones. A checkbox
 * turns the registration on and reveals the name, event key, signature and secret fields. All
 * values live in the webhook state passed in, and each input sends back just the one field it
 * changes through setField. Once a registration exists, its URL is shown for the user to copy into
 * the sending service.
 */
import { useTranslation } from "react-i18next";
import {
  WebhookInput,
  WebhookSecretInput,
} from "#/components/blocks/automations/webhook-inputs.tsx";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { statusToneBannerClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";
import type { CustomWebhookState } from "../form/use-custom-webhook.ts";

/**
 * The keys are the values stored as form.signatureScheme, and their order is that of the dropdown.
 * A new scheme needs only an entry here to be offered. The labels are translation keys, since t is
 * available only inside the component.
 */
const SCHEME_LABEL_KEYS = {
  hmac_sha256_hex: I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_SIGNATURE_SCHEME_HMAC,
  standard_webhooks: I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_SIGNATURE_SCHEME_STANDARD,
  slack_v0: I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_SIGNATURE_SCHEME_SLACK,
};

/** For events of a service that the backend doesn't know. */
export function CustomWebhookFields({ webhook }: { webhook: CustomWebhookState }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // This form is the webhook's own and not the setup form that the neighbouring sections edit.
  const { form, setField, registration } = webhook;
  // The inputs go when the checkbox is cleared, but the registration banner doesn't depend on it
  // and stays. The scheme dropdown can't be cleared, and an empty selection is ignored as well, so
  // signatureScheme keeps its last value.
  return (
    <div className="border-border-subtle flex flex-col gap-4 rounded-lg border p-3">
      <label className="flex cursor-pointer items-start gap-3 text-sm">
        <input
          type="checkbox"
          checked={form.isEnabled}
          onChange={({ target }) => setField({ isEnabled: target.checked })}
          className="accent-contrast mt-0.5"
        />
        <span className="flex flex-col gap-1">
          {t(I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_TITLE)}
          <span className="text-muted text-xs">
            {t(I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_DESCRIPTION)}
          </span>
        </span>
      </label>
      {form.isEnabled && (
        <div className="grid gap-4 @lg:grid-cols-2">
          <WebhookInput
            field="name"
            placeholder={t(I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_NAME_PLACEHOLDER)}
            value={form.name}
            onChange={(name) => setField({ name })}
          />
          <WebhookInput
            field="event_key_expr"
            value={form.eventKeyExpr}
            onChange={(eventKeyExpr) => setField({ eventKeyExpr })}
          />
          <WebhookInput
            field="signature_header"
            value={form.signatureHeader}
            onChange={(signatureHeader) => setField({ signatureHeader })}
          />
          <SettingsDropdownInput
            label={t(I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_SIGNATURE_SCHEME)}
            items={Object.entries(SCHEME_LABEL_KEYS).map(([key, label]) => ({
              key,
              label: t(label),
            }))}
            selectedKey={form.signatureScheme}
            onSelectionChange={(scheme) => scheme && setField({ signatureScheme: scheme })}
            isClearable={false}
          />
          <div className="@lg:col-span-2">
            <WebhookSecretInput value={form.secret} onChange={(secret) => setField({ secret })} />
          </div>
        </div>
      )}
      {registration && (
        <div
          role="status"
          className={cn(
            "flex flex-col gap-1 rounded-md p-3 text-sm wrap-anywhere",
            statusToneBannerClassName.success,
          )}
        >
          <span>{t(I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_CREATED)}</span>
          <span>
            {t(I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_URL, { url: registration.webhook_url })}
          </span>
        </div>
      )}
    </div>
  );
}
