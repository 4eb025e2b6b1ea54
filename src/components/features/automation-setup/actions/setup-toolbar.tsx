/*
 * Shows the save state of the form next to the buttons that act on it. When editing these are
 * test, save and close; otherwise save draft, test and create. The actions come from
 * useSetupActions, and their promises are dropped here because failures are reported there. Saving
 * and creating are blocked while an action runs or canSave is false.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ConfirmationModal } from "#/components/shared/modals/confirmation-modal.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { TestButton } from "./test-button.tsx";
import type { SetupActions } from "./use-setup-actions.ts";

/**
 * The order decides: a running or failed save hides the hint about unsaved changes. Null leaves
 * the status empty.
 */
function getSaveStateKey({
  saveState,
  hasUnsavedChanges,
  serverDraft,
}: SetupActions): I18nKey | null {
  if (saveState === "saving") return I18nKey.AUTOMATION_SETUP$SAVING;
  if (saveState === "error") return I18nKey.AUTOMATION_SETUP$SAVE_FAILED;
  // Reached after a failed save too, once the form is changed, because useSetupActions then falls
  // back to "idle".
  if (hasUnsavedChanges) return I18nKey.AUTOMATION_SETUP$UNSAVED_CHANGES;
  // A server draft counts as saved even when nothing was saved during this visit, as after opening
  // an existing draft.
  return saveState === "saved" || serverDraft ? I18nKey.AUTOMATION_SETUP$SAVED_JUST_NOW : null;
}

/** Leaves the form, and asks first when something would get lost. */
function CloseButton({ actions: { close, hasUnsavedChanges } }: { actions: SetupActions }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Set only when there are unsaved changes; otherwise the click closes right away. Cancelling
  // resets it and leaves the form as it was.
  const [isAsking, setIsAsking] = useState(false);
  return (
    <>
      <BrandButton
        type="button"
        variant="secondary"
        onClick={() => (hasUnsavedChanges ? setIsAsking(true) : void close())}
      >
        {t(I18nKey.BUTTON$CLOSE)}
      </BrandButton>
      {isAsking && (
        <ConfirmationModal
          text={t(I18nKey.AUTOMATIONS$DETAIL$KV_DISCARD_PROMPT)}
          confirmText={t(I18nKey.AUTOMATIONS$DETAIL$KV_DISCARD)}
          isDestructive
          onConfirm={() => void close()}
          onCancel={() => setIsAsking(false)}
        />
      )}
    </>
  );
}

/** What can be done with the form. */
export function SetupToolbar({
  actions,
  isEditing,
  onTest,
}: {
  actions: SetupActions;
  isEditing: boolean;
  onTest: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { isBusy, canSave } = actions;
  const stateKey = getSaveStateKey(actions);
  // Shared by both layouts, which differ only in where they place it. The click goes to the
  // caller's onTest, not straight to actions.test.
  const testButton = (
    <TestButton testId="setup-test" actions={actions} variant="secondary" onTest={onTest} />
  );
  // The status element stays mounted while it is empty, so that screen readers announce text that
  // appears in it later. Its negative margin then cancels the gap of the row.
  return (
    <div className="flex min-w-0 flex-wrap items-center gap-2 whitespace-nowrap">
      <span role="status" className="text-muted text-xs whitespace-normal empty:-me-2">
        {stateKey && t(stateKey)}
      </span>
      {isEditing ? (
        <>
          {testButton}
          <BrandButton
            testId="setup-save"
            type="button"
            variant="primary"
            isDisabled={isBusy || !canSave}
            aria-busy={isBusy}
            onClick={() => void actions.update()}
          >
            {t(I18nKey.BUTTON$SAVE)}
          </BrandButton>
          <CloseButton actions={actions} />
        </>
      ) : (
        <>
          <BrandButton
            testId="setup-save-draft"
            type="button"
            variant="secondary"
            isDisabled={isBusy || !canSave}
            onClick={() => void actions.saveDraft()}
          >
            {t(I18nKey.AUTOMATION_SETUP$SAVE_DRAFT)}
          </BrandButton>
          {testButton}
          <BrandButton
            testId="setup-create"
            type="button"
            variant="primary"
            isDisabled={isBusy || !canSave}
            aria-busy={isBusy}
            onClick={() => void actions.create()}
          >
            {t(I18nKey.AUTOMATIONS$CREATE_AUTOMATION_BUTTON)}
          </BrandButton>
        </>
      )}
    </div>
  );
}
