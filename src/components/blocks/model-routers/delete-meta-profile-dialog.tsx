/*
 * Asks before a model router is deleted, and hands the deletion to the shared DeleteDialog as an
 * async callback. Where routers belong to profiles, a second paragraph warns about sharing.
 */
import { useTranslation } from "react-i18next";
import { usesProfileScopedRouters } from "#/api/backend-registry/profile-capabilities.ts";
import { DeleteDialog } from "#/components/shared/modals/delete-dialog.tsx";
import { useDeleteMetaProfile } from "#/hooks/llm-profiles/use-delete-meta-profile.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

type DeleteMetaProfileDialogProps = {
  name: string;
  onClose: () => void;
  onDeleted?: (name: string) => void;
};

export function DeleteMetaProfileDialog({
  name,
  onClose,
  onDeleted,
}: DeleteMetaProfileDialogProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutateAsync: deleteProfile } = useDeleteMetaProfile();
  return (
    <DeleteDialog
      testId="delete-meta-profile"
      title={t(I18nKey.SETTINGS$META_PROFILE_DELETE_TITLE)}
      successText={t(I18nKey.SETTINGS$META_PROFILE_DELETED, { name })}
      onClose={onClose}
      onDelete={async () => {
        // The promise rejects when the deletion fails. Then onDeleted isn't called, and the error
        // passes on to DeleteDialog. So the caller hears of a name only after its router is gone.
        await deleteProfile(name);
        onDeleted?.(name);
      }}
    >
      <p>{t(I18nKey.SETTINGS$META_PROFILE_DELETE_CONFIRMATION, { name })}</p>
      {usesProfileScopedRouters() && (
        <p className="text-muted">{t(I18nKey.SETTINGS$META_PROFILE_DELETE_SHARED_WARNING)}</p>
      )}
    </DeleteDialog>
  );
}
