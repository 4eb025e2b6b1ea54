/*
 * Asks for confirmation before a language model profile is deleted. The dialog is open for as long
 * as the caller passes a profile, and it hands the name to the delete mutation, which reports back
 * through onDeleted.
 */
import type { LlmProfileSummary } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { DeleteDialog } from "#/components/shared/modals/delete-dialog.tsx";
import { useDeleteLlmProfile } from "#/hooks/llm-profiles/use-delete-llm-profile.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

type DeleteLlmProfileModalProps = {
  /** Shown while there is one. */
  profile?: LlmProfileSummary | null;
  onClose: () => void;
  /** Told as soon as the profile is gone, also when a later step fails. The dialog stays open then. */
  onDeleted?: (name: string) => void;
};

export function DeleteLlmProfileModal({ profile, ...props }: DeleteLlmProfileModalProps) {
  // The key gives another profile a fresh dialog and mutation, without the state left by the one
  // before.
  return profile ? <OpenModal key={profile.name} name={profile.name} {...props} /> : null;
}

function OpenModal({
  name,
  onClose,
  onDeleted = () => {},
}: Omit<DeleteLlmProfileModalProps, "profile"> & { name: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The async variant returns a promise, which onDelete passes on so that the dialog can tell
  // success from failure.
  const { mutateAsync: deleteProfile } = useDeleteLlmProfile({ onDeleted });
  return (
    <DeleteDialog
      testId="delete-llm-profile"
      title={t(I18nKey.SETTINGS$PROFILE_DELETE_TITLE)}
      successText={t(I18nKey.SETTINGS$PROFILE_DELETED, { name })}
      onDelete={() => deleteProfile(name)}
      onClose={onClose}
    >
      <p>{t(I18nKey.SETTINGS$PROFILE_DELETE_CONFIRMATION, { name })}</p>
      <p className="text-muted">{t(I18nKey.SETTINGS$LLM_PROFILE_DELETE_WARNING)}</p>
    </DeleteDialog>
  );
}
