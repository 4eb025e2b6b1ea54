/*
 * Shows the address and the secret of a newly registered webhook, each with a button that copies
 * it. The footer button and the dialog's own close both end in onDone, and a click on the backdrop
 * is ignored, since a stray one would lose the secret for good.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { CopyToClipboardButton } from "#/components/shared/buttons/copy-to-clipboard-button.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { useCopyToClipboard } from "#/hooks/page/use-copy-to-clipboard.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { CustomWebhook } from "#/types/automation.ts";

/**
 * The label is a translated sentence that already contains the value, while text is the bare
 * value, so that nothing but the value reaches the clipboard.
 */
function CopiedText({ label, text }: { label: string; text: string }) {
  const { isCopied, copy } = useCopyToClipboard(text);
  return (
    <div className="flex items-center gap-2">
      <span className="min-w-0 flex-1 wrap-anywhere">{label}</span>
      <CopyToClipboardButton mode={isCopied ? "copied" : "copy"} onClick={() => void copy()} />
    </div>
  );
}

/** The secret is told only this once, so the page waits until the user has it. */
export function WebhookSecretDialog({
  webhook: { webhook_url: url, webhook_secret: secret = "" },
  onDone,
}: {
  /**
   * A webhook that comes without webhook_secret gets an empty string as its secret, and the second
   * row is still shown.
   */
  webhook: CustomWebhook;
  onDone: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <SettingsDialog
      isOpen
      testId="webhook-secret"
      title={t(I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_CREATED)}
      closeOnBackdropClick={false}
      onClose={onDone}
      footer={
        <BrandButton type="button" variant="primary" onClick={onDone}>
          {t(I18nKey.AUTOMATIONS$EVENTS$DONE)}
        </BrandButton>
      }
    >
      <div className="flex flex-col gap-3 text-sm">
        <CopiedText label={t(I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_URL, { url })} text={url} />
        <CopiedText
          label={t(I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_GENERATED_SECRET, { secret })}
          text={secret}
        />
      </div>
    </SettingsDialog>
  );
}
