import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayRequestErrorToast, displaySuccessToast } from "#/utils/browser/toasts.tsx";
import { useDeleteAgentProfile } from "./use-delete-agent-profile.ts";

export function DeleteAgentProfileModal({
  profile,
  onClose,
}: {
  /** Absent, nothing is asked. */
  profile: { name: string } | null;
  onClose: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const cancelRef = useRef<HTMLButtonElement>(null);
  const { mutate: deleteProfile, isPending } = useDeleteAgentProfile();
  if (!profile) return null;
  const { name } = profile;

  function confirm() {
    deleteProfile(name, {
      onSuccess() {
        displaySuccessToast(t(I18nKey.SETTINGS$PROFILE_DELETED, { name }));
        onClose();
      },
      onError: (error) => displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC)),
    });
  }

  return (
    <SettingsDialog
      isOpen
      testId="delete-agent-profile-modal"
      title={t(I18nKey.SETTINGS$PROFILE_DELETE_TITLE)}
      onClose={() => {
        if (!isPending) onClose();
      }}
      initialFocusRef={cancelRef}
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
            testId="delete-agent-profile-confirm"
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
        {t(I18nKey.SETTINGS$PROFILE_DELETE_CONFIRMATION, { name })}
      </p>
    </SettingsDialog>
  );
}
