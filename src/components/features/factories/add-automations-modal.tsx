/*
 * Shows a dialog for choosing automations without a factory and moving them into the given one in
 * a single request. The list is read page by page to its end, then narrowed to the candidates and,
 * for display, to those whose names match the filter. Choices are kept as a set of ids apart from
 * the filter, so several searches can add to one selection. After a move the dialog closes if all
 * went well, and otherwise stays open with just the failed ones marked and selected.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { AutomationsErrorState } from "#/components/blocks/automations/automation-notices.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SearchInput } from "#/components/shared/inputs/search-input.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { useBulkMoveAutomationsToFactory } from "#/hooks/automations/automation-changes.ts";
import { useAutomations } from "#/hooks/automations/use-automations.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Automation, AutomationFactory } from "#/types/automation.ts";
import { isDraftAutomation } from "#/utils/automations/automation-state.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";

/**
 * Shared by the row that selects all and the rows of the automations, so that their checkboxes
 * line up.
 */
const rowClassName = "flex min-h-9 min-w-0 cursor-pointer items-center gap-2.5 px-3 py-1.5 text-sm";

type ChoiceProps = {
  /** As far as the filter lets them through. */
  automations: readonly Automation[];
  /**
   * May also hold ids that the filter hides at the moment.
   */
  selected: ReadonlySet<string>;
  /**
   * Those that the last move left behind. Their rows carry a note.
   */
  failedIds: readonly string[];
  isDisabled: boolean;
  /**
   * Adds or removes just the given ids and leaves other choices alone.
   */
  onSelect: (ids: string[], isSelected: boolean) => void;
};

/**
 * Expects at least one automation: every() is true for an empty list, which would show the upper
 * checkbox as ticked. That checkbox concerns the visible rows only. With 2 of 5 rows let through,
 * ticking it adds those 2 and keeps what was chosen among the other 3.
 */
function AutomationChoice(props: ChoiceProps) {
  const { automations, selected, failedIds, isDisabled, onSelect } = props;
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <fieldset
      disabled={isDisabled}
      className="border-border-subtle flex min-h-0 min-w-0 flex-col rounded-lg border"
    >
      <label className={rowClassName}>
        <input
          type="checkbox"
          checked={automations.every(({ id }) => selected.has(id))}
          onChange={({ target }) =>
            onSelect(
              automations.map(({ id }) => id),
              target.checked,
            )
          }
        />
        {t(I18nKey.FACTORIES$ADD_AUTOMATIONS_SELECT_ALL)}
      </label>
      <ul className="border-border-subtle max-h-72 overflow-y-auto border-t">
        {automations.map(({ id, name }) => (
          <li key={id}>
            <label className={rowClassName}>
              <input
                type="checkbox"
                checked={selected.has(id)}
                onChange={({ target }) => onSelect([id], target.checked)}
              />
              <TruncatedText className="flex-1">{name}</TruncatedText>
              {failedIds.includes(id) && (
                <span className="text-status-error shrink-0 text-xs">
                  {t(I18nKey.FACTORIES$ADD_AUTOMATIONS_ROW_FAILED)}
                </span>
              )}
            </label>
          </li>
        ))}
      </ul>
    </fieldset>
  );
}

type AddAutomationsModalProps = { factory: AutomationFactory; onClose: () => void };

/** Puts automations that belong to no factory into this one. */
export function AddAutomationsModal({ factory, onClose }: AddAutomationsModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const list = useAutomations({ inFactory: false, readsAll: true });
  const { mutate: move, isPending: isMoving } = useBulkMoveAutomationsToFactory();
  const [filter, setFilter] = useState("");
  // Ids stay in here even when their automation drops out of the list, so what counts is
  // selectedIds, not the size of this set.
  const [chosenIds, setChosenIds] = useState<ReadonlySet<string>>(new Set());
  const [failedIds, setFailedIds] = useState<readonly string[]>([]);

  // Drafts are left out, and the factory is checked on each record as well, besides being part of
  // the query.
  const candidates = (list.data?.automations ?? []).filter(
    (automation) => !isDraftAutomation(automation) && !automation.factory_id,
  );
  // Trimmed and in lower case like the names it is compared with, so " Nightly " finds "nightly
  // build". A filter of spaces alone lets every name through.
  const wanted = filter.trim().toLowerCase();
  const shown = candidates.filter(({ name }) => name.toLowerCase().includes(wanted));
  // Taken from the candidates and not from the shown rows: a choice hidden by the filter is still
  // counted on the button and moved.
  const selectedIds = candidates.map(({ id }) => id).filter((id) => chosenIds.has(id));

  // Refuses while a move is running. Callbacks given to mutate don't run once the component is
  // unmounted, so closing early would lose the report on what failed.
  const close = () => {
    if (!isMoving) onClose();
  };

  // Works on a copy, because React compares state by identity and would ignore a change made
  // inside the old set.
  function select(ids: string[], isSelected: boolean) {
    const changed = new Set(chosenIds);
    for (const id of ids) {
      if (isSelected) changed.add(id);
      else changed.delete(id);
    }
    setChosenIds(changed);
  }

  function add() {
    const total = selectedIds.length;
    const change = { ids: selectedIds, factoryId: factory.id };
    move(change, {
      // A request that succeeds can still leave some behind. With 5 selected and 2 failed, the
      // first toast counts 3 and the second tells of 2 out of 5. If all 5 fail, only the second
      // appears.
      onSuccess({ failedIds: notAdded }) {
        const failed = notAdded.length;
        const texts = { count: total - failed, factory: factory.name };
        if (failed < total) {
          displaySuccessToast(t(I18nKey.FACTORIES$ADD_AUTOMATIONS_SUCCESS, texts));
        }
        if (failed === 0) return onClose();
        // Narrowed to the failed ones, so that pressing the button again tries just those.
        setChosenIds(new Set(notAdded));
        setFailedIds(notAdded);
        displayErrorToast(t(I18nKey.FACTORIES$ADD_AUTOMATIONS_PARTIAL, { failed, total }));
      },
    });
  }

  // Chooses the body of the dialog. An error takes it over only if nothing was read. With some
  // pages at hand these stay usable, under an alert that fetches the next page, or reads again if
  // there is none.
  function describe() {
    if (list.isError && !list.data) {
      return <AutomationsErrorState onRetry={() => void list.refetch()} />;
    }
    // Waits for the last page, since selecting all would otherwise miss automations still to come.
    // After an error no more pages are awaited, and the part already read is shown.
    if (!list.data || (list.hasNextPage && !list.isError)) {
      return <LoadingSpinner size="small" className="self-center" />;
    }
    if (shown.length > 0) {
      return (
        <AutomationChoice
          automations={shown}
          selected={chosenIds}
          failedIds={failedIds}
          isDisabled={isMoving}
          onSelect={select}
        />
      );
    }
    // Tells a filter without a match from a list with nothing to add.
    return (
      <p role="status" className="text-muted text-sm">
        {t(
          candidates.length > 0
            ? I18nKey.FACTORIES$ADD_AUTOMATIONS_NO_MATCH
            : I18nKey.FACTORIES$ADD_AUTOMATIONS_NONE,
        )}
      </p>
    );
  }

  return (
    <SettingsDialog
      isOpen
      testId="add-automations-dialog"
      title={t(I18nKey.FACTORIES$ADD_AUTOMATIONS)}
      onClose={close}
      footer={
        <>
          <BrandButton type="button" variant="secondary" isDisabled={isMoving} onClick={close}>
            {t(I18nKey.AUTOMATIONS$CANCEL)}
          </BrandButton>
          <BrandButton
            type="button"
            variant="primary"
            isDisabled={isMoving || selectedIds.length === 0}
            onClick={add}
          >
            {t(I18nKey.FACTORIES$ADD_AUTOMATIONS_SUBMIT, { count: selectedIds.length })}
          </BrandButton>
        </>
      }
    >
      <ModalCloseButton onClose={close} disabled={isMoving} />
      <p className="text-modal-description text-sm wrap-anywhere">
        {t(I18nKey.FACTORIES$ADD_AUTOMATIONS_MESSAGE, { name: factory.name })}
      </p>
      <SearchInput
        value={filter}
        onChange={setFilter}
        placeholderKey={I18nKey.FACTORIES$ADD_AUTOMATIONS_FILTER}
        className="flex-none"
      />
      {list.isError && list.data && (
        <div role="alert" className="flex items-center justify-between gap-3 text-sm">
          <span className="text-status-error">{t(I18nKey.AUTOMATIONS$ERROR_TITLE)}</span>
          <BrandButton
            type="button"
            variant="secondary"
            onClick={() => void (list.hasNextPage ? list.fetchNextPage() : list.refetch())}
          >
            {t(I18nKey.AUTOMATIONS$ERROR_RETRY)}
          </BrandButton>
        </div>
      )}
      {describe()}
    </SettingsDialog>
  );
}
