/*
 * Lists the stored entries of an automation and, with the right to edit, collects changes and
 * saves them together. What the user types goes into a map of drafts beside the fetched entries,
 * and each render compares the two to get the changes and the invalid keys. The footer's buttons
 * work on these: saving sends the changes with a version, discarding empties the drafts, and
 * closing asks first if something would get lost.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import {
  DetailsDialog,
  DetailsNote,
} from "#/components/blocks/conversation-details/details-dialog.tsx";
import {
  useAutomationKvEntries,
  useSetAutomationKvEntries,
} from "#/hooks/automations/use-automation-kv-entries.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { diffKvDrafts } from "#/utils/automations/key-values.ts";
import { statusToneBannerClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";
import { displaySuccessToast } from "#/utils/toasts.tsx";
import { KvEntryRow } from "./kv-entry-row.tsx";
import { KvStoreFooter } from "./kv-store-footer.tsx";

type AutomationKvStoreModalProps = { automationId: string; canEdit: boolean; onClose: () => void };

/** Shows what an automation's script remembers between its runs, and lets the user put it right. */
export function AutomationKvStoreModal({
  automationId,
  canEdit,
  onClose,
}: AutomationKvStoreModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const store = useAutomationKvEntries(automationId);
  const saving = useSetAutomationKvEntries(automationId);
  // Holds the typed text by entry key, for touched entries only. It is replaced and not mutated,
  // because React notices a change by the new reference.
  const [drafts, setDrafts] = useState<ReadonlyMap<string, string>>(new Map());
  const [isLeaving, setIsLeaving] = useState(false);

  // After a failed read, data from an earlier one is disregarded too, so the error stands without
  // an editor beside it.
  const { entries = [], total = 0 } = store.isError ? {} : (store.data ?? {});
  const { changes, invalidKeys } = diffKvDrafts(entries, drafts);
  // Invalid drafts count as changes as well, since closing would lose them just the same. Two
  // valid and one invalid draft make 3, and Save stays disabled for the invalid one.
  const changedCount = changes.length + invalidKeys.size;
  const hasEditor = canEdit && entries.length > 0;

  // The reset also clears the error of the last attempt, which would otherwise stay in the footer
  // after its changes are gone.
  function discard(): void {
    setDrafts(new Map());
    setIsLeaving(false);
    saving.reset();
  }

  function save(): void {
    // Nothing was written since the first entry was read if the store still has that one's version.
    const ifVersion = Math.min(...entries.map(({ version }) => version));
    saving.mutate(
      { changes, ifVersion },
      {
        // Drafts are dropped only here, so a failed save leaves the user's text in the fields.
        onSuccess() {
          setDrafts(new Map());
          displaySuccessToast(t(I18nKey.AUTOMATIONS$DETAIL$KV_SAVED));
        },
      },
    );
  }

  // Closing is refused during a save, so its outcome is not missed. With changes at hand it only
  // raises the question in the footer, whose leave button then calls onClose directly.
  function requestClose(): void {
    if (saving.isPending) return;
    if (changedCount > 0) setIsLeaving(true);
    else onClose();
  }

  function renderEntries() {
    if (store.isError) {
      return (
        <p role="alert" className="text-status-error py-8 text-center text-sm">
          {t(I18nKey.AUTOMATIONS$DETAIL$KV_ERROR)}
        </p>
      );
    }
    if (!store.data) return <DetailsNote>{t(I18nKey.AUTOMATIONS$DETAIL$KV_LOADING)}</DetailsNote>;
    if (entries.length === 0) {
      return <DetailsNote>{t(I18nKey.AUTOMATIONS$DETAIL$KV_EMPTY)}</DetailsNote>;
    }
    // The note on top appears if the store holds more than was fetched, say 100 of 250. The fields
    // are locked while saving or fetching, so that no typing gets lost when a save clears the
    // drafts. Each edit copies the latest map, so quick edits of several entries do not overwrite
    // one another.
    return (
      <>
        {total > entries.length && (
          <p className="text-muted text-sm">
            {t(I18nKey.AUTOMATIONS$DETAIL$KV_TRUNCATED, { shown: entries.length, total })}
          </p>
        )}
        <ul className="flex flex-col gap-4">
          {entries.map((entry) => (
            <KvEntryRow
              key={entry.key}
              entry={entry}
              editable={canEdit}
              draft={drafts.get(entry.key)}
              invalid={invalidKeys.has(entry.key)}
              disabled={saving.isPending || store.isFetching}
              onChange={(text) => setDrafts((others) => new Map(others).set(entry.key, text))}
            />
          ))}
        </ul>
      </>
    );
  }

  return (
    <DetailsDialog
      testId="kv-store"
      title={t(I18nKey.AUTOMATIONS$DETAIL$KV_STORE)}
      onClose={requestClose}
    >
      <div className="flex min-h-0 flex-col gap-4 overflow-y-auto">
        {hasEditor && (
          <div
            role="note"
            className={cn("rounded-lg p-3 text-sm", statusToneBannerClassName.warning)}
          >
            <p className="font-medium">{t(I18nKey.AUTOMATIONS$DETAIL$KV_WARNING_TITLE)}</p>
            <p>{t(I18nKey.AUTOMATIONS$DETAIL$KV_WARNING)}</p>
          </div>
        )}
        {renderEntries()}
      </div>
      {hasEditor && (
        <KvStoreFooter
          changedCount={changedCount}
          canSave={changes.length > 0 && invalidKeys.size === 0}
          isSaving={saving.isPending}
          error={saving.error}
          isLeaving={isLeaving}
          onSave={save}
          onDiscard={discard}
          onReload={() => {
            // Drafts go first, so the fresh entries are not covered by text that was typed against
            // the old ones.
            discard();
            void store.refetch();
          }}
          onStay={() => setIsLeaving(false)}
          onLeave={onClose}
        />
      )}
    </DetailsDialog>
  );
}
