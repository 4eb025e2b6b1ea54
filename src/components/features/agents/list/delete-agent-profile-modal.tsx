/*
 * Asks for confirmation before a profile is deleted by its name, and leaves the course of the
 * deletion to the shared dialog.
 */
import { useTranslation } from "react-i18next";
import { DeleteDialog } from "#/components/shared/modals/delete-dialog.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useDeleteAgentProfile } from "./use-delete-agent-profile.ts";

export function DeleteAgentProfileModal({ name, onClose }: { name: string; onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The promise of mutateAsync goes back to the dialog through onDelete and rejects when the
  // deletion fails.
  const { mutateAsync: deleteProfile } = useDeleteAgentProfile();
  return (
    <DeleteDialog
      testId="delete-agent-profile"
      title={t(I18nKey.SETTINGS$PROFILE_DELETE_TITLE)}
      successText={t(I18nKey.SETTINGS$PROFILE_DELETED, { name })}
      onDelete={() => deleteProfile(name)}
      onClose={onClose}
    >
      <p>{t(I18nKey.SETTINGS$PROFILE_DELETE_CONFIRMATION, { name })}</p>
    </DeleteDialog>
  );
}
