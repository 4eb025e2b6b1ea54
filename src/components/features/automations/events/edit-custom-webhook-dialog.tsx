/*
 * Edits one webhook source in a dialog and hands the caller just the differences. The inputs are
 * uncontrolled: they start from the source, and their texts are read once, on submit, and compared
 * with it by findChanges. The caller owns the saving state and the error, and it decides when the
 * dialog goes away.
 */
import { type SubmitEvent, useId } from "react";
import { useTranslation } from "react-i18next";
import { WebhookInput } from "#/components/blocks/automations/webhook-inputs.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { CustomWebhook } from "#/types/automation.ts";
import { readFormTexts } from "#/utils/browser/read-form-texts.ts";

/**
 * Drives the inputs, the comparison and the WebhookChanges type together, so a field added here
 * reaches all three. The const assertion keeps the names literal, which the type needs.
 */
const EDITABLE_WEBHOOK_FIELDS = [
  { field: "name", maxLength: 255 },
  { field: "event_key_expr", maxLength: 500 },
  { field: "signature_header", maxLength: 100 },
] as const;

export type WebhookChanges = Partial<
  Pick<CustomWebhook, (typeof EDITABLE_WEBHOOK_FIELDS)[number]["field"] | "enabled">
>;

/**
 * Trims both sides before comparing: for a source named "CI", typing " CI " gives no change, and
 * "CI 2" gives { name: "CI 2" }. A text that is blank after trimming is left out, so it doesn't
 * overwrite the old value.
 */
function findChanges(source: CustomWebhook, texts: Record<string, string>): WebhookChanges {
  const changes: WebhookChanges = {};
  for (const { field } of EDITABLE_WEBHOOK_FIELDS) {
    const text = texts[field]?.trim();
    if (text && text !== source[field].trim()) changes[field] = text;
  }
  // Browsers leave an unticked checkbox out of the form data, so the presence of the key tells its
  // state, not its value.
  const enabled = "enabled" in texts;
  if (enabled !== source.enabled) changes.enabled = enabled;
  return changes;
}

type EditCustomWebhookDialogProps = {
  source: CustomWebhook;
  error: string | null;
  isSaving: boolean;
  onCancel: () => void;
  /** Gets only what the user has changed. */
  onSave: (changes: WebhookChanges) => void;
};

export function EditCustomWebhookDialog({
  source,
  error,
  isSaving,
  onCancel,
  onSave,
}: EditCustomWebhookDialogProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Ties the Save button to the form, as the button sits in the dialog's footer, outside the form
  // element.
  const formId = useId();
  // Shown as plain text without inputs, so these values never take part in the comparison.
  const facts = [
    [I18nKey.AUTOMATIONS$EVENTS$SOURCE, source.source],
    [I18nKey.AUTOMATIONS$EVENTS$WEBHOOK_URL, source.webhook_url],
  ] as const;
  return (
    <SettingsDialog
      isOpen
      testId="edit-event-source"
      title={t(I18nKey.AUTOMATIONS$EVENTS$EDIT_TITLE)}
      onClose={onCancel}
      footer={
        <>
          <BrandButton type="button" variant="secondary" isDisabled={isSaving} onClick={onCancel}>
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
          <BrandButton type="submit" variant="primary" form={formId} isDisabled={isSaving}>
            {t(I18nKey.BUTTON$SAVE)}
          </BrandButton>
        </>
      }
    >
      <form
        id={formId}
        autoComplete="off"
        onSubmit={(event: SubmitEvent<HTMLFormElement>) => {
          // Without this the browser would submit the form itself and load a new page.
          event.preventDefault();
          // The result may be empty when nothing was changed; it is passed on all the same.
          onSave(findChanges(source, readFormTexts(event.currentTarget)));
        }}
        className="flex flex-col gap-4"
      >
        {EDITABLE_WEBHOOK_FIELDS.map(({ field, maxLength }) => (
          <WebhookInput
            key={field}
            field={field}
            required
            maxLength={maxLength}
            defaultValue={source[field]}
            isDisabled={isSaving}
          />
        ))}
        {facts.map(([labelKey, text]) => (
          <div key={labelKey} className="flex flex-col gap-1 text-sm">
            {t(labelKey)}
            <code dir="ltr" className="text-muted text-xs wrap-anywhere rtl:text-end">
              {text}
            </code>
          </div>
        ))}
        <label className="flex items-center gap-2 text-sm">
          <input
            type="checkbox"
            name="enabled"
            defaultChecked={source.enabled}
            disabled={isSaving}
            className="accent-contrast"
          />
          {t(I18nKey.AUTOMATIONS$EVENTS$ENABLED)}
        </label>
        {error && <ErrorAlert>{error}</ErrorAlert>}
      </form>
    </SettingsDialog>
  );
}
