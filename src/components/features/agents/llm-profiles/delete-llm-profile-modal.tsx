import type { LlmProfileSummary } from "@velquin/agent-server-client";
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { useDeleteLlmProfile } from "#/hooks/llm-profiles/use-delete-llm-profile.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayRequestErrorToast, displaySuccessToast } from "#/utils/browser/toasts.tsx";

type DeleteLlmProfileModalProps = {
  /** Shown while there is one. */
  profile?: LlmProfileSummary | null;
  onClose: () => void;
  /** Told as soon as the profile is gone, also when a later step fails. The dialog stays open then. */
  onDeleted?: (name: string) => void;
};

export function DeleteLlmProfileModal({ profile, ...props }: DeleteLlmProfileModalProps) {
  return profile ? <OpenModal key={profile.name} name={profile.name} {...props} /> : null;
}

function OpenModal({
  name,
  onClose,
  onDeleted = () => {},
}: Omit<DeleteLlmProfileModalProps, "profile"> & { name: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const cancelRef = useRef<HTMLButtonElement>(null);
  const { mutateAsync: deleteProfile, isPending } = useDeleteLlmProfile({ onDeleted });

  async function confirm() {
    try {
      await deleteProfile(name);
      displaySuccessToast(t(I18nKey.SETTINGS$PROFILE_DELETED, { name }));
      onClose();
    } catch (error) {
      displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC));
    }
  }

  return (
    <SettingsDialog
      isOpen
      title={t(I18nKey.SETTINGS$PROFILE_DELETE_TITLE)}
      onClose={() => {
        if (!isPending) onClose();
      }}
      initialFocusRef={cancelRef}
      testId="delete-llm-profile-modal"
      footer={
        <>
          <BrandButton
            type="button"
            variant="secondary"
            isDisabled={isPending}
            onClick={onClose}
            ref={cancelRef}
          >
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
          <BrandButton
            type="button"
            variant="danger"
            isDisabled={isPending}
            aria-busy={isPending}
            onClick={() => void confirm()}
            startContent={isPending && <LoadingSpinner size="small" />}
          >
            {t(I18nKey.BUTTON$DELETE)}
          </BrandButton>
        </>
      }
    >
      <div className="flex flex-col gap-3 text-sm wrap-anywhere">
        <p>{t(I18nKey.SETTINGS$PROFILE_DELETE_CONFIRMATION, { name })}</p>
        <p className="text-muted">{t(I18nKey.SETTINGS$LLM_PROFILE_DELETE_WARNING)}</p>
      </div>
    </SettingsDialog>
  );
}
