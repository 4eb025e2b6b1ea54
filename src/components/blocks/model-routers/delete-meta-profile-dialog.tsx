import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { usesProfileScopedRouters } from "#/api/backend-registry/profile-capabilities.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { useDeleteMetaProfile } from "#/hooks/llm-profiles/use-delete-meta-profile.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayRequestErrorToast, displaySuccessToast } from "#/utils/browser/toasts.tsx";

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
  const cancelRef = useRef<HTMLButtonElement>(null);
  const { mutate: deleteProfile, isPending } = useDeleteMetaProfile();

  function confirm() {
    deleteProfile(name, {
      onSuccess() {
        onDeleted?.(name);
        displaySuccessToast(t(I18nKey.SETTINGS$META_PROFILE_DELETED, { name }));
        onClose();
      },
      onError: (error) => displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC)),
    });
  }

  return (
    <SettingsDialog
      isOpen
      testId="delete-meta-profile-dialog"
      title={t(I18nKey.SETTINGS$META_PROFILE_DELETE_TITLE)}
      initialFocusRef={cancelRef}
      onClose={() => {
        if (!isPending) onClose();
      }}
      footer={
        <>
          <BrandButton
            ref={cancelRef}
            type="button"
            variant="secondary"
            isDisabled={isPending}
            onClick={onClose}
          >
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
          <BrandButton
            testId="delete-meta-profile-confirm"
            type="button"
            variant="danger"
            isDisabled={isPending}
            aria-busy={isPending}
            onClick={confirm}
            startContent={isPending && <LoadingSpinner size="small" />}
          >
            {t(I18nKey.BUTTON$DELETE)}
          </BrandButton>
        </>
      }
    >
      <p className="text-sm wrap-anywhere">
        {t(I18nKey.SETTINGS$META_PROFILE_DELETE_CONFIRMATION, { name })}
      </p>
      {usesProfileScopedRouters() && (
        <p className="text-muted text-sm">
          {t(I18nKey.SETTINGS$META_PROFILE_DELETE_SHARED_WARNING)}
        </p>
      )}
    </SettingsDialog>
  );
}
