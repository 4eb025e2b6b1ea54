import { type ReactNode, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayRequestErrorToast, displaySuccessToast } from "#/utils/browser/toasts.tsx";
import { SettingsDialog } from "./settings-dialog.tsx";

type DeleteDialogProps = {
  testId: string;
  title: string;
  /** The question, and what the user should know before. */
  children: ReactNode;
  successText: string;
  /** The dialog stays while it runs, and when it fails. */
  onDelete: () => Promise<unknown>;
  onClose: () => void;
};

/** Asks before something is deleted, sees to it, and tells how it went. */
export function DeleteDialog(props: DeleteDialogProps) {
  const { testId, title, children, successText, onDelete, onClose } = props;
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const cancelRef = useRef<HTMLButtonElement>(null);
  const [isDeleting, setIsDeleting] = useState(false);

  async function confirm() {
    setIsDeleting(true);
    try {
      await onDelete();
      displaySuccessToast(successText);
      onClose();
    } catch (error) {
      displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC));
    } finally {
      setIsDeleting(false);
    }
  }

  return (
    <SettingsDialog
      isOpen
      testId={testId}
      title={title}
      onClose={() => {
        if (!isDeleting) onClose();
      }}
      initialFocusRef={cancelRef}
      footer={
        <>
          <BrandButton
            ref={cancelRef}
            type="button"
            variant="secondary"
            isDisabled={isDeleting}
            onClick={onClose}
          >
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
          <BrandButton
            testId={`${testId}-confirm`}
            type="button"
            variant="danger"
            isDisabled={isDeleting}
            aria-busy={isDeleting}
            onClick={() => void confirm()}
            startContent={isDeleting && <LoadingSpinner size="small" />}
          >
            {t(I18nKey.BUTTON$DELETE)}
          </BrandButton>
        </>
      }
    >
      <div className="flex flex-col gap-3 text-sm wrap-anywhere">{children}</div>
    </SettingsDialog>
  );
}
