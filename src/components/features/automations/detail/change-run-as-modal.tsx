/*
 * Asks in whose name an automation shall run and sends the choice. The options are the user
 * himself, unless he owns the automation already, and the enabled service accounts; the first
 * option is preselected without being stored. Confirming turns the option into a request body, and
 * a toast reports the outcome. If there is no option, a sentence in place of the field says why.
 */
import { useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { useChangeAutomationRunAs } from "#/hooks/automations/automation-changes.ts";
import { useIsAutomationOwner } from "#/hooks/automations/use-automation-permissions.ts";
import { useServiceAccounts } from "#/hooks/automations/use-service-accounts.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Automation, RunAsChange } from "#/types/automation.ts";
import { formControlFieldClassName } from "#/utils/classes/form-control-classes.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";

/**
 * The option value for the user himself; it shares the select with the account ids, so confirm()
 * has to tell it apart from them.
 */
const SELF = "self";

type ChangeRunAsModalProps = { automation: Automation; onClose: () => void };

/** Lets the automation run in somebody else's name. */
export function ChangeRunAsModal({ automation, onClose }: ChangeRunAsModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { id, name, user_id } = automation;
  // Taking over makes sense only for someone who is not the owner yet, so an owner sees service
  // accounts alone.
  const canChangeToSelf = !useIsAutomationOwner(automation);
  const { data: accounts = [], isLoading, isError } = useServiceAccounts();
  const { mutateAsync, isPending } = useChangeAutomationRunAs();
  const [chosenId, setChosenId] = useState<string | null>(null);
  const fieldId = useId();
  // Leaves out disabled accounts and the one whose id the automation already carries as user_id.
  const targets = accounts.filter((account) => !account.is_disabled && account.id !== user_id);
  // Stays derived until the user picks something, so the default can follow the accounts once they
  // arrive. With user_id "b" and enabled accounts "b" and "c", an owner starts with "c" and
  // anybody else with "self". It is undefined only for an owner without targets, and that disables
  // the confirm button.
  const targetId = chosenId ?? (canChangeToSelf ? SELF : targets[0]?.id);

  // Needed only when targetId is undefined. Loading and failure are told first, because the list
  // is empty in those cases too and "no targets" would be untrue.
  function describeAbsence(): string {
    if (isLoading) return t(I18nKey.AUTOMATIONS$CHANGE_RUN_AS_LOADING);
    if (isError) return t(I18nKey.AUTOMATIONS$CHANGE_RUN_AS_LOAD_ERROR);
    return t(I18nKey.AUTOMATIONS$CHANGE_RUN_AS_NO_TARGETS);
  }

  /** Tells how it went also when the dialog was closed meanwhile. */
  async function confirm() {
    if (!targetId) return;
    const body: RunAsChange =
      targetId === SELF ? { to: "self" } : { to: "service", service_account_id: targetId };
    try {
      // The callback given to the call is skipped once the dialog is unmounted, so onClose does
      // not run a second time, but the promise still settles and leads to a toast.
      await mutateAsync({ id, body }, { onSuccess: onClose });
      displaySuccessToast(t(I18nKey.AUTOMATIONS$CHANGE_RUN_AS_SUCCESS));
    } catch (error) {
      // On failure onClose is not called, so the dialog keeps the choice for another try.
      displayErrorToast(getApiErrorMessage(error, t(I18nKey.AUTOMATIONS$CHANGE_RUN_AS_ERROR)));
    }
  }

  return (
    <SettingsDialog
      isOpen
      testId="change-run-as-dialog"
      title={t(I18nKey.AUTOMATIONS$CHANGE_RUN_AS_TITLE)}
      onClose={onClose}
      footer={
        <>
          <BrandButton type="button" variant="secondary" onClick={onClose}>
            {t(I18nKey.AUTOMATIONS$CANCEL)}
          </BrandButton>
          <BrandButton
            type="button"
            variant="primary"
            isDisabled={!targetId || isPending}
            onClick={() => void confirm()}
          >
            {t(I18nKey.AUTOMATIONS$CHANGE_RUN_AS)}
          </BrandButton>
        </>
      }
    >
      <p className="text-modal-description text-sm wrap-anywhere">
        {t(I18nKey.AUTOMATIONS$CHANGE_RUN_AS_MESSAGE, { name })}
      </p>
      {targetId ? (
        <label htmlFor={fieldId} className="flex flex-col gap-1.5 text-sm">
          {t(I18nKey.AUTOMATIONS$CHANGE_RUN_AS_TARGET)}
          <select
            id={fieldId}
            value={targetId}
            onChange={(event) => setChosenId(event.target.value)}
            className={formControlFieldClassName}
          >
            {canChangeToSelf && <option value={SELF}>{t(I18nKey.AUTOMATIONS$RUN_AS_ME)}</option>}
            {targets.map((account) => (
              <option key={account.id} value={account.id}>
                {account.name}
              </option>
            ))}
          </select>
        </label>
      ) : (
        <p className="text-muted text-sm">{describeAbsence()}</p>
      )}
    </SettingsDialog>
  );
}
