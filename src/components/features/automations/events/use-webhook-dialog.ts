/*
 * Runs the edit or delete of a webhook source from opening the dialog to its outcome. Both save
 * and remove go through finish, which guards against a second run, closes the dialog on success
 * and turns a failure into an error or a notice.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useCustomWebhookChanges } from "#/hooks/automations/use-custom-webhooks.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { CustomWebhook } from "#/types/automation.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";
import type { WebhookChanges } from "./edit-custom-webhook-dialog.tsx";

export type WebhookDialog = { kind: "edit" | "delete"; source: CustomWebhook };

/** What the user is doing to one of the sources, one thing at a time. */
export function useWebhookDialog() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { update, remove } = useCustomWebhookChanges();
  const [dialog, setDialog] = useState<WebhookDialog | null>(null);
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [notice, setNotice] = useState<string | null>(null);

  function describeFailure(failure: unknown, isEdit: boolean): string {
    const status = getHttpStatus(failure);
    if (status === 403) return t(I18nKey.AUTOMATIONS$EVENTS$MANAGE_REQUIRED);
    if (!isEdit) return t(I18nKey.AUTOMATIONS$EVENTS$DELETE_ERROR);
    const text = t(I18nKey.AUTOMATIONS$EVENTS$EDIT_ERROR);
    // For 400 and 422 the server's own message may say which input was refused; the general text
    // is the fallback.
    return status === 400 || status === 422 ? getApiErrorMessage(failure, text) : text;
  }

  async function finish(change: (source: CustomWebhook) => Promise<unknown>): Promise<void> {
    // A second click during a running request is dropped.
    if (!dialog || isBusy) return;
    setIsBusy(true);
    setError(null);
    try {
      await change(dialog.source);
      setDialog(null);
    } catch (failure) {
      // The source no longer exists, so retrying is pointless: the dialog closes, and the notice
      // outlives it. Other failures keep it open with the error inside.
      if (getHttpStatus(failure) === 404) {
        setDialog(null);
        setNotice(t(I18nKey.AUTOMATIONS$EVENTS$SOURCE_GONE));
      } else {
        setError(describeFailure(failure, dialog.kind === "edit"));
      }
    }
    setIsBusy(false);
  }

  return {
    dialog,
    isBusy,
    error,
    /** What the user should know after a dialog has closed. */
    notice,
    open: (next: WebhookDialog) => {
      if (isBusy) return;
      setError(null);
      setNotice(null);
      setDialog(next);
    },
    close: () => {
      if (!isBusy) setDialog(null);
    },
    save: (changes: WebhookChanges) =>
      finish(async ({ id }) => {
        // With no changes no request is sent, yet finish still closes the dialog as after a save.
        if (Object.keys(changes).length > 0) await update(id, changes);
      }),
    remove: () => finish(({ id }) => remove(id)),
  };
}
