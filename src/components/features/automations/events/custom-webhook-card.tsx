/*
 * Shows one webhook as a list item with its name, source, state and address, and buttons for what
 * can be done with it. It keeps no state: copying and the dialogs are left to the parent through
 * callbacks, and the outcome of copying comes back as a text to show.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { CustomWebhook } from "#/types/automation.ts";
import type { WebhookDialog } from "./use-webhook-dialog.ts";

type CustomWebhookCardProps = {
  webhook: CustomWebhook;
  /**
   * Null leaves the status element empty, but it stays in the page: screen readers announce
   * changes reliably only in a region that was there before.
   */
  copyStatus: string | null;
  onCopy: () => void;
  /** Absent for those who may change nothing. */
  onOpen: ((kind: WebhookDialog["kind"]) => void) | undefined;
};

/**
 * The source is isolated by bdi, so that its direction can't reorder the dot and the state behind
 * it. The address is read from the left on every page, also where the rest runs from the right.
 */
export function CustomWebhookCard({ webhook, copyStatus, onCopy, onOpen }: CustomWebhookCardProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The address appears as plain text and not as a link, since it is meant to be copied into
  // another service.
  const { name, source, enabled, webhook_url } = webhook;
  return (
    <li className="border-border flex flex-col gap-3 rounded-xl border p-4 text-sm">
      <div className="flex flex-col gap-1">
        <h2 className="text-contrast font-medium wrap-anywhere">{name}</h2>
        <p className="text-muted text-xs">
          <bdi>{source}</bdi> ·{" "}
          {t(enabled ? I18nKey.AUTOMATIONS$DETAIL$ACTIVE : I18nKey.AUTOMATIONS$DETAIL$INACTIVE)}
        </p>
      </div>
      <code dir="ltr" className="text-xs wrap-anywhere rtl:text-end">
        {webhook_url}
      </code>
      <div className="flex flex-wrap items-center gap-2">
        <BrandButton type="button" variant="secondary" onClick={onCopy}>
          {t(I18nKey.AUTOMATIONS$EVENTS$COPY_URL)}
        </BrandButton>
        {onOpen && (
          <>
            <BrandButton type="button" variant="secondary" onClick={() => onOpen("edit")}>
              {t(I18nKey.BUTTON$EDIT)}
            </BrandButton>
            <BrandButton type="button" variant="secondary" onClick={() => onOpen("delete")}>
              {t(I18nKey.BUTTON$DELETE)}
            </BrandButton>
          </>
        )}
        <span role="status">{copyStatus}</span>
      </div>
    </li>
  );
}
