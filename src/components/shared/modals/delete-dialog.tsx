import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayRequestErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";
import { ConfirmDialog } from "./confirm-dialog.tsx";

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
    <ConfirmDialog
      testId={testId}
      title={title}
      confirmLabel={t(I18nKey.BUTTON$DELETE)}
      confirmVariant="danger"
      isPending={isDeleting}
      onConfirm={() => void confirm()}
      onCancel={onClose}
    >
      {children}
    </ConfirmDialog>
  );
}
