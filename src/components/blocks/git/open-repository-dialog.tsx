import { useTranslation } from "react-i18next";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { RepositoryChoice } from "#/types/repository-choice.ts";
import type { GitAccount } from "#/utils/git/git-provider-option.ts";
import { RepositoryLaunchForm } from "./repository-launch-form.tsx";

export type OpenRepositoryDialogProps = {
  isOpen: boolean;
  onClose: () => void;
  onConfirm: (choice: RepositoryChoice) => void;
  /** For a choice that takes effect at once: the account to begin with. */
  launchAccount?: GitAccount;
};

/** Asks on which repository and branch a conversation is to work. */
export function OpenRepositoryDialog({
  isOpen,
  onClose,
  onConfirm,
  launchAccount,
}: OpenRepositoryDialogProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const scope = getBackendScopeKey(useActiveBackend());
  return (
    <SettingsDialog
      isOpen={isOpen}
      onClose={onClose}
      title={t(I18nKey.COMMON$OPEN_REPOSITORY)}
      width="sm"
      testId="open-repository-dialog"
    >
      <RepositoryLaunchForm
        // What was chosen with one account means nothing to another.
        key={scope}
        {...(launchAccount && { launch: { account: launchAccount, onCancel: onClose } })}
        onConfirm={(choice) => {
          onConfirm(choice);
          onClose();
        }}
      />
      {/* After the form, which so has the keyboard first. */}
      <ModalCloseButton onClose={onClose} />
    </SettingsDialog>
  );
}
