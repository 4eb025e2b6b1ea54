/*
 * Puts the plugin picker into a dialog with a running count and a button to finish. The selection
 * stays with the parent: each toggle goes straight through `onChange`, and there is no draft to
 * apply or discard. `onClose` therefore only has to take the dialog away.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { BaseModalDescription } from "#/components/shared/modals/confirmation-modals/base-modal.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { PluginPicker, type PluginPickerProps } from "./plugin-picker.tsx";

/** Every choice counts at once, however the dialog is closed. */
export function PluginPickerModal({
  selection,
  onChange,
  onClose,
}: Pick<PluginPickerProps, "selection" | "onChange"> & { onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The count is that of the whole selection, including plugins the search hides or the catalog
  // doesn't list. As a status it is read out when it changes. The picker sits in a box of fixed
  // height, so the dialog doesn't jump while a search shortens the list, and the cards scroll
  // inside it.
  return (
    <SettingsDialog
      isOpen
      onClose={onClose}
      title={t(I18nKey.PLUGINS$PICKER_TITLE)}
      width="xl"
      testId="plugin-picker"
      footer={
        <>
          <span role="status" className="text-muted me-auto self-center text-sm">
            {t(I18nKey.PLUGINS$PICKER_SELECTED_COUNT, { count: selection.length })}
          </span>
          <BrandButton type="button" variant="primary" onClick={onClose}>
            {t(I18nKey.PLUGINS$PICKER_DONE)}
          </BrandButton>
        </>
      }
    >
      <BaseModalDescription description={t(I18nKey.PLUGINS$PICKER_SUBTITLE)} />
      <div className="flex h-[50dvh] flex-col">
        <PluginPicker selection={selection} onChange={onChange} />
      </div>
      {/* After the search, which so has the keyboard first. */}
      <ModalCloseButton onClose={onClose} />
    </SettingsDialog>
  );
}
