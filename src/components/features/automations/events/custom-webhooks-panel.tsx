/*
 * Shows the webhook sources to a user who may view them, and lets one who may also manage them
 * add, edit and delete sources. Permissions come first: they decide whether the list is asked for,
 * and together with its data and error whether the controls appear. useWebhookDialog carries the
 * edit or delete in progress, while this component keeps the create form's visibility, the new
 * secrets and the last copy result. Secrets are rendered outside CustomWebhooksState, so they stay
 * on the page when that wrapper shows an error in place of the list.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { DeleteConfirmationModal } from "#/components/shared/modals/delete-confirmation-modal.tsx";
import { useAutomationPermissions } from "#/hooks/automations/use-automation-permissions.ts";
import { areWebhooksRefused, useCustomWebhooks } from "#/hooks/automations/use-custom-webhooks.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { CustomWebhook } from "#/types/automation.ts";
import { Typography } from "#/ui/typography.tsx";
import { copyToClipboard } from "#/utils/browser/copy-to-clipboard.ts";
import { statusToneBannerClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";
import { CreateWebhookForm } from "./create-webhook-form.tsx";
import { CustomWebhookCard } from "./custom-webhook-card.tsx";
import { CustomWebhooksState } from "./custom-webhooks-state.tsx";
import { EditCustomWebhookDialog } from "./edit-custom-webhook-dialog.tsx";
import { GeneratedSecret } from "./generated-secret.tsx";
import { useWebhookDialog } from "./use-webhook-dialog.ts";

type CustomWebhooksPanelProps = { title: string; description: string };

/** Lists the event sources that were set up, and sets up more. */
export function CustomWebhooksPanel({ title, description }: CustomWebhooksPanelProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const permissions = useAutomationPermissions();
  const { canView, canManage, isLoading } = permissions;
  // Enabled only once the permissions have settled and allow viewing, so a user who may not view
  // the sources doesn't cause a request from here.
  const list = useCustomWebhooks({ enabled: canView && !isLoading });
  const { data: webhooks, error } = list;
  // An empty list counts as loaded, so the first source can be added, while undefined means there
  // is no list yet. A refusal takes the controls away even if an earlier list is still held.
  const canEdit = canView && canManage && webhooks !== undefined && !areWebhooksRefused(error);
  // The dialog's error and isBusy stay in dialogState, because error already names the list's
  // error here.
  const { dialog, open, close, save, remove, notice, ...dialogState } = useWebhookDialog();

  // Takes the focus when the form or a secret goes away, since the focused control inside it is
  // removed with it. It is null while canEdit is false, hence the optional calls.
  const addButtonRef = useRef<HTMLButtonElement>(null);
  const [isFormOpen, setIsFormOpen] = useState(false);
  // True when the latest creation used the user's own secret and the answer carried none. It stays
  // until another source is created.
  const [hasOwnSecret, setHasOwnSecret] = useState(false);
  /** Nobody can tell them a second time, so each stays until the user has it. */
  const [withSecret, setWithSecret] = useState<CustomWebhook[]>([]);
  // One result for the whole panel, tied to the copied text: a later copy replaces it, whichever
  // card or secret it came from.
  const [copied, setCopied] = useState<{ text: string; status: string } | null>(null);

  async function copy(text: string): Promise<void> {
    const isCopied = await copyToClipboard(text);
    // Translated once, when the copy has finished, and stored as finished text.
    const status = t(
      isCopied ? I18nKey.AUTOMATIONS$EVENTS$COPIED : I18nKey.AUTOMATIONS$EVENTS$COPY_FAILED,
    );
    setCopied({ text, status });
  }
  // Matching by text lets one state serve all the cards and secrets. After copying URL A and then
  // URL B, the card of A gets null again and the card of B gets the status.
  const getCopyStatus = (text: string) => (copied?.text === text ? copied.status : null);

  function noteCreated(created: CustomWebhook, isSecretGiven: boolean): void {
    // The answer decides, not the form: a secret in it has to be shown even if the user gave one.
    // A missing or empty one counts as not made.
    const isSecretMade = Boolean(created.webhook_secret);
    // Puts the newest first and keeps the secrets that have not been dismissed yet.
    if (isSecretMade) setWithSecret((others) => [created, ...others]);
    // Given and not returned shows the note; returned shows the secret instead; neither given nor
    // returned shows nothing.
    setHasOwnSecret(isSecretGiven && !isSecretMade);
    setIsFormOpen(false);
    addButtonRef.current?.focus();
  }

  return (
    <div data-testid="event-sources" className="flex flex-col gap-6">
      <header className="flex flex-wrap items-start justify-between gap-4">
        <div className="flex min-w-0 flex-1 basis-60 flex-col gap-1">
          <Typography.PageTitle>{title}</Typography.PageTitle>
          <p className="text-muted text-sm">{description}</p>
        </div>
        {canEdit && (
          <BrandButton
            ref={addButtonRef}
            type="button"
            variant="secondary"
            aria-expanded={isFormOpen}
            onClick={() => setIsFormOpen(!isFormOpen)}
          >
            {t(isFormOpen ? I18nKey.BUTTON$CANCEL : I18nKey.AUTOMATIONS$EVENTS$ADD)}
          </BrandButton>
        )}
      </header>
      <p role="note" className={cn("rounded-lg p-3 text-sm", statusToneBannerClassName.info)}>
        {t(I18nKey.AUTOMATIONS$EVENTS$REACHABILITY_WARNING)}
      </p>
      {withSecret.map((webhook) => (
        <GeneratedSecret
          key={webhook.id}
          webhook={webhook}
          getCopyStatus={getCopyStatus}
          onCopy={(text) => void copy(text)}
          onDone={() => {
            // Compares the objects themselves, so exactly the dismissed entry leaves and the
            // others keep their order.
            setWithSecret((all) => all.filter((other) => other !== webhook));
            addButtonRef.current?.focus();
          }}
        />
      ))}
      {notice && (
        <p role="status" className="text-sm">
          {notice}
        </p>
      )}
      {canEdit && dialog?.kind === "edit" && (
        <EditCustomWebhookDialog
          source={dialog.source}
          error={dialogState.error}
          isSaving={dialogState.isBusy}
          onCancel={close}
          onSave={(changes) => void save(changes)}
        />
      )}
      {canEdit && dialog?.kind === "delete" && (
        <DeleteConfirmationModal
          isOpen
          automationName={dialog.source.name}
          title={t(I18nKey.AUTOMATIONS$EVENTS$DELETE_CONFIRM_TITLE)}
          message={t(I18nKey.AUTOMATIONS$EVENTS$DELETE_CONFIRM_MESSAGE, {
            name: dialog.source.name,
          })}
          confirmLabel={t(I18nKey.BUTTON$DELETE)}
          isConfirming={dialogState.isBusy}
          error={dialogState.error}
          onCancel={close}
          onConfirm={() => void remove()}
        />
      )}
      <CustomWebhooksState permissions={permissions} list={list}>
        {canEdit && isFormOpen && <CreateWebhookForm onCreated={noteCreated} />}
        {hasOwnSecret && (
          <p role="status" className="text-sm">
            {t(I18nKey.AUTOMATIONS$EVENTS$CREATED_WITH_OWN_SECRET)}
          </p>
        )}
        {webhooks?.length === 0 && (
          <p className="text-muted py-8 text-center text-sm">
            {t(I18nKey.AUTOMATIONS$EVENTS$EMPTY)}
          </p>
        )}
        <ul className="flex flex-col gap-3">
          {webhooks?.map((webhook) => (
            <CustomWebhookCard
              key={webhook.id}
              webhook={webhook}
              copyStatus={getCopyStatus(webhook.webhook_url)}
              onCopy={() => void copy(webhook.webhook_url)}
              onOpen={canEdit ? (kind) => open({ kind, source: webhook }) : undefined}
            />
          ))}
        </ul>
        {list.hasNextPage && (
          <BrandButton
            type="button"
            variant="secondary"
            className="self-center"
            isDisabled={list.isFetchingNextPage}
            onClick={() => void list.fetchNextPage()}
          >
            {t(I18nKey.AUTOMATIONS$EVENTS$LOAD_MORE)}
          </BrandButton>
        )}
      </CustomWebhooksState>
    </div>
  );
}
