import { type ReactNode, useRef } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { RichText } from "#/components/shared/rich-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

type ConfirmConversationDialogProps = {
  testId: string;
  title: string;
  confirmLabel: string;
  onConfirm: () => void;
  onCancel: () => void;
  isConfirmDisabled?: boolean;
  /** The action runs, and the dialog stays until it is done. */
  isPending?: boolean;
  children: ReactNode;
};

/** Asks before something happens to a conversation. The keyboard begins on the harmless answer. */
export function ConfirmConversationDialog({
  testId,
  title,
  confirmLabel,
  onConfirm,
  onCancel,
  isConfirmDisabled = false,
  isPending = false,
  children,
}: ConfirmConversationDialogProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const cancelRef = useRef<HTMLButtonElement>(null);
  return (
    <SettingsDialog
      isOpen
      testId={testId}
      title={title}
      width="sm"
      onClose={() => {
        if (!isPending) onCancel();
      }}
      initialFocusRef={cancelRef}
      footer={
        <>
          <BrandButton
            ref={cancelRef}
            type="button"
            variant="secondary"
            isDisabled={isPending}
            onClick={onCancel}
          >
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
          <BrandButton
            testId={`${testId}-confirm`}
            type="button"
            variant="primary"
            isDisabled={isConfirmDisabled || isPending}
            aria-busy={isPending}
            onClick={onConfirm}
            startContent={isPending && <LoadingSpinner size="small" />}
          >
            {confirmLabel}
          </BrandButton>
        </>
      }
    >
      <p className="text-modal-description text-sm wrap-anywhere">{children}</p>
    </SettingsDialog>
  );
}

/** With more of it, the buttons would leave the screen. */
const shortenTitle = (title: string) => title.replace(/^(.{200}).+$/su, "$1…");

/** The question, with the conversation's name where there is one. */
export function NamedWarning({
  conversationTitle,
  namedKey,
  unnamedKey,
}: {
  conversationTitle: string | undefined;
  namedKey: I18nKey;
  unnamedKey: I18nKey;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  if (!conversationTitle) return t(unnamedKey);
  return (
    <RichText
      i18nKey={namedKey}
      values={{ title: shortenTitle(conversationTitle) }}
      // A title may hold marks that turn the direction of what follows.
      components={{ title: <strong dir="auto" className="text-contrast font-medium" /> }}
    />
  );
}
