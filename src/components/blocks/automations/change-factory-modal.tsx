/*
 * Lets the user pick another factory for an automation, or none, and saves the choice. The choice
 * stays in local state until Save sends it through the mutation. On success the dialog closes, a
 * toast reports the result and the caller is told; on failure it stays open with the choice
 * intact, ready for another try.
 */
import { useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { useChangeAutomationFactory } from "#/hooks/automations/automation-changes.ts";
import { useFactories } from "#/hooks/factories/use-factories.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Automation } from "#/types/automation.ts";
import { formControlFieldClassName } from "#/utils/classes/form-control-classes.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";

type ChangeFactoryModalProps = {
  automation: Pick<Automation, "id" | "name" | "factory_id">;
  onClose: () => void;
  /**
   * Called after a successful save only, with null when the automation has left its factory.
   */
  onChanged?: (factoryId: string | null) => void;
};

/** Moves an automation into another group, or out of all. */
export function ChangeFactoryModal({ automation, onClose, onChanged }: ChangeFactoryModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { id, name } = automation;
  // A select works with strings, so having no factory is the empty string here, the value of the
  // first option.
  const currentId = automation.factory_id ?? "";
  // Takes currentId only when the dialog mounts; a later change to the automation doesn't move the
  // choice.
  const [chosenId, setChosenId] = useState(currentId);
  const fieldId = useId();
  // Two waits are kept apart: isLoading is for the list of factories, isPending below for the
  // save.
  const { data: factories, isPending: isLoading } = useFactories();
  const { mutate, isPending } = useChangeAutomationFactory();

  function save() {
    // Back from the select's empty string to null. Going from "f1" to the first option makes
    // chosenId "", which differs from currentId, so Save is enabled and sends null.
    const factoryId = chosenId || null;
    mutate(
      { id, factoryId },
      {
        onSuccess() {
          // The list has only names for ids, so it is searched for the toast. With null nothing is
          // found, and the text for a removal is used.
          const factory = factories?.find((candidate) => candidate.id === factoryId)?.name;
          onClose();
          displaySuccessToast(
            factory
              ? t(I18nKey.AUTOMATIONS$CHANGE_FACTORY_SUCCESS, { name, factory })
              : t(I18nKey.AUTOMATIONS$CHANGE_FACTORY_REMOVED, { name }),
          );
          onChanged?.(factoryId);
        },
        onError: (error) =>
          displayErrorToast(getApiErrorMessage(error, t(I18nKey.AUTOMATIONS$CHANGE_FACTORY_ERROR))),
      },
    );
  }

  // Save stays disabled while the list loads, while a save is running and while the choice equals
  // the present factory, so neither a double click nor an unchanged form sends a request.
  return (
    <SettingsDialog
      isOpen
      testId="change-factory-dialog"
      title={t(I18nKey.AUTOMATIONS$CHANGE_FACTORY)}
      width="sm"
      onClose={() => {
        // The dialog's own ways of closing are ignored during a save, just as Cancel is disabled,
        // so it is still there to show the outcome.
        if (!isPending) onClose();
      }}
      footer={
        <>
          <BrandButton type="button" variant="secondary" isDisabled={isPending} onClick={onClose}>
            {t(I18nKey.AUTOMATIONS$CANCEL)}
          </BrandButton>
          <BrandButton
            type="button"
            variant="primary"
            isDisabled={isLoading || isPending || chosenId === currentId}
            onClick={save}
          >
            {t(I18nKey.BUTTON$SAVE)}
          </BrandButton>
        </>
      }
    >
      <p className="text-modal-description text-sm wrap-anywhere">
        {t(I18nKey.AUTOMATIONS$CHANGE_FACTORY_MESSAGE, { name })}
      </p>
      <label htmlFor={fieldId} className="flex flex-col gap-1.5 text-sm">
        {t(I18nKey.AUTOMATIONS$CHANGE_FACTORY_TARGET)}
        <select
          id={fieldId}
          value={chosenId}
          disabled={isLoading}
          onChange={(event) => setChosenId(event.target.value)}
          className={formControlFieldClassName}
        >
          <option value="">{t(I18nKey.AUTOMATIONS$CHANGE_FACTORY_NONE)}</option>
          {factories?.map((factory) => (
            <option key={factory.id} value={factory.id}>
              {factory.name}
            </option>
          ))}
        </select>
      </label>
    </SettingsDialog>
  );
}
