/*
 * Lists the drafts kept on the server, each with a link to open it, a button that starts a test
 * and one that deletes it. The drafts, their paging and any error come in through savedDrafts. The
 * list itself holds just the draft that is waiting for confirmation: a row's delete button sets
 * it, and closing the dialog clears it.
 */
import { FlaskConical, Pencil, Trash2 } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { SettingsNotice } from "#/components/blocks/settings-form/settings-notice.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { DeleteConfirmationModal } from "#/components/shared/modals/delete-confirmation-modal.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { StatusBadge } from "#/components/shared/status-badge.tsx";
import {
  useDeleteServerDraft,
  useDispatchServerDraft,
} from "#/hooks/automations/automation-changes.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { automationDraftPath } from "#/manifests/automation-routes.ts";
import type { AutomationDraft } from "#/types/automation.ts";
import { withFactoryParam } from "#/utils/automations/factory-paths.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { displaySuccessToast } from "#/utils/toasts.tsx";
import type { SavedDrafts } from "./use-saved-drafts.ts";

/**
 * The row's link stretches over the whole row through its after element. Being positioned and
 * later in the row, these buttons lie above it; without "relative" a click on them would open the
 * draft instead.
 */
const iconButtonClassName = cn(
  formControlMutedIconButtonClassName,
  "relative size-8 rounded-md disabled:pointer-events-none disabled:opacity-40",
);

function SavedDraft({ draft, onDelete }: { draft: AutomationDraft; onDelete: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Each row has a mutation of its own, so a test that is starting disables the buttons of that
  // row and leaves the others usable.
  const { mutate: dispatch, isPending } = useDispatchServerDraft();
  const { id } = draft;
  // The saved content may be incomplete, so its fields are checked before use: a factory_id that
  // is not filled text leaves the link without a factory.
  const { trigger, factory_id } = draft.draft;
  // A missing or malformed trigger counts as no event; whether the draft can be tested is then up
  // to dispatchable.
  const isEvent = isRecord(trigger) && trigger.type === "event";
  return (
    <li className="hover:bg-interactive-hover relative flex min-w-0 items-center gap-1 rounded-lg px-3 py-2 text-sm">
      <NavigationLink
        to={withFactoryParam(automationDraftPath(id), isFilledText(factory_id) ? factory_id : null)}
        dir="auto"
        className="aligned-with-parent focus-visible:after:outline-focus min-w-0 flex-1 truncate outline-none after:absolute after:inset-0 after:rounded-lg focus-visible:after:outline-2"
      >
        {draft.name ?? t(I18nKey.AUTOMATIONS$UNTITLED_DRAFT)}
      </NavigationLink>
      <Pencil className="text-muted mx-2 size-4 shrink-0" aria-hidden />
      <StyledTooltip content={t(I18nKey.AUTOMATION_SETUP$TEST_RUN)} placement="top">
        <button
          type="button"
          aria-label={t(
            isPending
              ? I18nKey.AUTOMATION_SETUP$STARTING_TEST
              : I18nKey.AUTOMATION_SETUP$TEST_DRAFT,
          )}
          // An event's test needs the event, which the form has.
          disabled={isPending || isEvent || !draft.dispatchable}
          onClick={() =>
            dispatch(draft.id, {
              // Says only that the test was started; nothing here follows how it ends.
              onSuccess: () => displaySuccessToast(t(I18nKey.AUTOMATION_SETUP$TEST_DISPATCHED)),
            })
          }
          className={iconButtonClassName}
        >
          <FlaskConical className="size-4" aria-hidden />
        </button>
      </StyledTooltip>
      <button
        type="button"
        aria-label={t(I18nKey.AUTOMATION_SETUP$DELETE_DRAFT)}
        disabled={isPending}
        onClick={onDelete}
        className={iconButtonClassName}
      >
        <Trash2 className="size-4" aria-hidden />
      </button>
    </li>
  );
}

/**
 * Mounted only while a draft is chosen, so each opening starts with a fresh mutation. It works on
 * the draft object from the click and keeps its name even if the list is read again meanwhile.
 */
function DeleteDraftDialog({ draft, onClose }: { draft: AutomationDraft; onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutate, isPending } = useDeleteServerDraft();
  const name = draft.name ?? t(I18nKey.AUTOMATIONS$UNTITLED_DRAFT);
  return (
    <DeleteConfirmationModal
      isOpen
      automationName={name}
      title={t(I18nKey.AUTOMATION_SETUP$DELETE_DRAFT_TITLE)}
      message={t(I18nKey.AUTOMATION_SETUP$DELETE_DRAFT_MESSAGE, { name })}
      confirmLabel={t(I18nKey.AUTOMATION_SETUP$DELETE_DRAFT)}
      isConfirming={isPending}
      onConfirm={() =>
        mutate(draft.id, {
          // The toast is for success only, whereas onSettled closes the dialog after a failure
          // too. Until then isConfirming marks the deletion as running.
          onSuccess: () => displaySuccessToast(t(I18nKey.AUTOMATION_SETUP$DRAFT_DELETED)),
          onSettled: onClose,
        })
      }
      onCancel={onClose}
    />
  );
}

export function SavedDraftsList({ savedDrafts }: { savedDrafts: SavedDrafts }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // An error does not hide drafts that are already there: the notice stands above them and just
  // the count goes. That count is of the drafts loaded so far, so it grows with each "load more".
  const { drafts, error, retry, hasMore, loadMore } = savedDrafts;
  // The whole draft rather than its id, so the dialog needs no lookup in drafts; null means no
  // dialog.
  const [deleted, setDeleted] = useState<AutomationDraft | null>(null);
  // An error is shown even without drafts, as its notice holds the retry. With neither, the
  // heading goes too. This return has to stay below the hooks, which React needs to run in the
  // same order on each render.
  if (!error && drafts.length === 0) return null;
  return (
    <section data-testid="saved-drafts" className="flex flex-col gap-2">
      <h2 className="text-contrast text-sm font-medium">
        {t(I18nKey.AUTOMATIONS$SAVED_DRAFTS)}
        {!error && <StatusBadge count={drafts.length} />}
      </h2>
      {error && (
        <SettingsNotice
          testId="saved-drafts-error"
          text={getRequestErrorMessage(error, t(I18nKey.AUTOMATIONS$ERROR_TITLE))}
          onRetry={retry}
        />
      )}
      <ul>
        {drafts.map((draft) => (
          <SavedDraft key={draft.id} draft={draft} onDelete={() => setDeleted(draft)} />
        ))}
      </ul>
      {hasMore && (
        <BrandButton type="button" variant="secondary" onClick={loadMore} className="self-center">
          {t(I18nKey.AUTOMATIONS$LOAD_MORE)}
        </BrandButton>
      )}
      {deleted && <DeleteDraftDialog draft={deleted} onClose={() => setDeleted(null)} />}
    </section>
  );
}
