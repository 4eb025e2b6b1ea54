/*
 * Puts the launch form into a small dialog and answers its choice with two calls, one to report
 * the folder and one to close. Whether it is open is up to the caller, and closing it any other
 * way reports no folder.
 */
import { useTranslation } from "react-i18next";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Workspace } from "#/types/workspace.ts";
import { WorkspaceLaunchForm } from "./workspace-launch-form.tsx";

export type OpenWorkspaceDialogProps = {
  isOpen: boolean;
  onClose: () => void;
  onConfirm: (workspace: Workspace) => void;
};

/** Asks in which folder a conversation is to work. */
export function OpenWorkspaceDialog({ isOpen, onClose, onConfirm }: OpenWorkspaceDialogProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <SettingsDialog
      isOpen={isOpen}
      onClose={onClose}
      title={t(I18nKey.HOME$OPEN_WORKSPACE)}
      width="sm"
      testId="open-workspace-dialog"
    >
      <WorkspaceLaunchForm
        onConfirm={(workspace) => {
          // Reported before closing, so a caller that clears its state in onClose already has the
          // folder.
          onConfirm(workspace);
          onClose();
        }}
      />
      {/* After the form, which so has the keyboard first. */}
      <ModalCloseButton onClose={onClose} />
    </SettingsDialog>
  );
}
