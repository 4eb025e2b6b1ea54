import { type FormEvent, useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { BaseModalDescription } from "#/components/shared/modals/confirmation-modals/base-modal.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { useInstallPlugin } from "#/hooks/plugins/use-install-plugin.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** Installs a plugin that no catalogue knows. */
export function AddPluginModal({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const formId = useId();
  const [source, setSource] = useState("");
  const [ref, setRef] = useState("");
  const [path, setPath] = useState("");
  const { mutate: install, isPending } = useInstallPlugin();
  const canInstall = source.trim() !== "" && !isPending;

  function submit(event: FormEvent): void {
    event.preventDefault();
    if (!canInstall) return;
    const request = {
      source: source.trim(),
      ref: ref.trim() || null,
      repo_path: path.trim() || null,
    };
    install(request, { onSuccess: onClose });
  }

  return (
    <SettingsDialog
      isOpen
      title={t(I18nKey.SETTINGS$PLUGINS_ADD_MODAL_TITLE)}
      onClose={onClose}
      footer={
        <>
          <BrandButton
            type="button"
            variant="secondary"
            testId="add-plugin-modal-dismiss"
            onClick={onClose}
          >
            {t(I18nKey.BUTTON$CLOSE)}
          </BrandButton>
          <BrandButton
            type="submit"
            variant="primary"
            form={formId}
            testId="add-plugin-submit"
            isDisabled={!canInstall}
          >
            {t(isPending ? I18nKey.SETTINGS$PLUGINS_INSTALLING : I18nKey.SETTINGS$PLUGINS_INSTALL)}
          </BrandButton>
        </>
      }
    >
      <BaseModalDescription description={t(I18nKey.SETTINGS$PLUGINS_ADD_MODAL_INTRO)} />
      <form
        id={formId}
        data-testid="add-plugin-modal"
        onSubmit={submit}
        className="flex flex-col gap-4"
      >
        <SettingsInput
          testId="add-plugin-source-input"
          label={t(I18nKey.SETTINGS$PLUGINS_SOURCE_LABEL)}
          placeholder={t(I18nKey.SETTINGS$PLUGINS_SOURCE_PLACEHOLDER)}
          value={source}
          onChange={setSource}
          showRequiredTag
          required
        />
        <SettingsInput
          testId="add-plugin-ref-input"
          label={t(I18nKey.SETTINGS$PLUGINS_REF_LABEL)}
          value={ref}
          onChange={setRef}
          showOptionalTag
        />
        <SettingsInput
          testId="add-plugin-repo-path-input"
          label={t(I18nKey.SETTINGS$PLUGINS_REPO_PATH_LABEL)}
          value={path}
          onChange={setPath}
          showOptionalTag
        />
      </form>
      {/* After the fields, which so have the keyboard first. */}
      <ModalCloseButton testId="add-plugin-modal-close" onClose={onClose} />
    </SettingsDialog>
  );
}
