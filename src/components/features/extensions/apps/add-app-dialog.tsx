import { type FormEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { useInstallTavrelExtension } from "#/hooks/tavrel-extensions/use-install-tavrel-extension.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { cn } from "#/utils/cn.ts";
import { parseGitTreeUrl } from "#/utils/extensions/parse-git-tree-url.ts";

/** Installs an app from wherever the agent server can read it. */
export function AddAppDialog({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutate: install, isPending } = useInstallTavrelExtension();
  const [source, setSource] = useState("");
  const [ref, setRef] = useState("");
  const [repoPath, setRepoPath] = useState("");
  const title = t(I18nKey.SETTINGS$APPS_ADD_BUTTON);
  const canInstall = source.trim() !== "" && !isPending;

  function submit(event: FormEvent) {
    event.preventDefault();
    if (!canInstall) return;
    const folder = parseGitTreeUrl(source);
    install(
      {
        source: folder?.source ?? source.trim(),
        ref: ref.trim() || folder?.ref || null,
        repo_path: repoPath.trim() || folder?.repoPath || null,
      },
      { onSuccess: onClose },
    );
  }

  return (
    <ModalBackdrop aria-label={title} onClose={onClose} closeOnBackdropClick={false}>
      <ModalBody width="md" className={cn(MODAL_MAX_WIDTH_VIEWPORT, "relative items-stretch")}>
        <form
          data-testid="add-tavrel-extension-modal"
          className="flex flex-col gap-5"
          onSubmit={submit}
        >
          <div className="flex flex-col gap-2">
            <h2 className={cn(modalTitleClassName, "pe-8")}>{title}</h2>
            <p className="text-modal-description text-sm">
              {t(I18nKey.SETTINGS$APPS_ADD_MODAL_INTRO)}
            </p>
          </div>
          <SettingsInput
            testId="add-tavrel-extension-source-input"
            label={t(I18nKey.SETTINGS$APPS_SOURCE_LABEL)}
            placeholder={t(I18nKey.SETTINGS$PLUGINS_SOURCE_PLACEHOLDER)}
            value={source}
            onChange={setSource}
            showRequiredTag
            autoComplete="off"
          />
          <SettingsInput
            testId="add-tavrel-extension-ref-input"
            label={t(I18nKey.SETTINGS$PLUGINS_REF_LABEL)}
            value={ref}
            onChange={setRef}
            showOptionalTag
            autoComplete="off"
          />
          <SettingsInput
            testId="add-tavrel-extension-repo-path-input"
            label={t(I18nKey.SETTINGS$PLUGINS_REPO_PATH_LABEL)}
            value={repoPath}
            onChange={setRepoPath}
            showOptionalTag
            autoComplete="off"
          />
          <div className="flex justify-end gap-2">
            <BrandButton
              type="button"
              variant="secondary"
              testId="add-tavrel-extension-dismiss"
              onClick={onClose}
            >
              {t(I18nKey.BUTTON$CLOSE)}
            </BrandButton>
            <BrandButton
              type="submit"
              variant="primary"
              testId="add-tavrel-extension-submit"
              isDisabled={!canInstall}
              aria-busy={isPending}
            >
              {t(
                isPending ? I18nKey.SETTINGS$PLUGINS_INSTALLING : I18nKey.SETTINGS$PLUGINS_INSTALL,
              )}
            </BrandButton>
          </div>
        </form>
        {/* After the fields: the first of them has the keyboard when the dialog opens. */}
        <ModalCloseButton testId="add-tavrel-extension-modal-close" onClose={onClose} />
      </ModalBody>
    </ModalBackdrop>
  );
}
