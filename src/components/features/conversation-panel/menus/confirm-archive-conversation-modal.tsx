/*
 * Asks the user to confirm that a conversation is to be archived. It only supplies the texts: the
 * shared dialog gets both callbacks, and the warning has one wording with a title and one without.
 */
import { useTranslation } from "react-i18next";
import { NamedWarning } from "#/components/blocks/conversations/named-warning.tsx";
import { ConfirmDialog } from "#/components/shared/modals/confirm-dialog.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

type ConfirmArchiveConversationModalProps = {
  onConfirm: () => void;
  onCancel: () => void;
  conversationTitle?: string;
};

/**
 * Everything but the title is spread onto the dialog, so a prop added to the type goes there too.
 */
export function ConfirmArchiveConversationModal({
  conversationTitle,
  ...dialog
}: ConfirmArchiveConversationModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <ConfirmDialog
      {...dialog}
      testId="archive-conversation-modal"
      title={t(I18nKey.CONVERSATION$CONFIRM_ARCHIVE)}
      confirmLabel={t(I18nKey.ACTION$CONFIRM_ARCHIVE)}
    >
      <NamedWarning
        conversationTitle={conversationTitle}
        namedKey={I18nKey.CONVERSATION$ARCHIVE_WARNING_WITH_TITLE}
        unnamedKey={I18nKey.CONVERSATION$ARCHIVE_WARNING}
      />
    </ConfirmDialog>
  );
}
