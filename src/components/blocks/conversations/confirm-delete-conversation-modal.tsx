/*
 * Puts the texts for a deletion into the general confirm dialog. The caller may replace the title
 * or the whole warning; without a description, NamedWarning picks its sentence by whether there is
 * a conversation title.
 */
import { useTranslation } from "react-i18next";
import { ConfirmDialog } from "#/components/shared/modals/confirm-dialog.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { NamedWarning } from "./named-warning.tsx";

export type ConfirmDeleteConversationModalProps = {
  onConfirm: () => void;
  onCancel: () => void;
  conversationTitle?: string;
  title?: string;
  /**
   * Stands in place of the whole warning, so conversationTitle has no effect beside it. An empty
   * string counts as given, since only null and undefined fall back.
   */
  description?: string;
  isConfirmDisabled?: boolean;
  isPending?: boolean;
};

export function ConfirmDeleteConversationModal({
  conversationTitle,
  title,
  description,
  ...dialog
}: ConfirmDeleteConversationModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <ConfirmDialog
      {...dialog}
      testId="delete-conversation-modal"
      title={title ?? t(I18nKey.CONVERSATION$CONFIRM_DELETE)}
      confirmLabel={t(I18nKey.ACTION$CONFIRM_DELETE)}
    >
      {description ?? (
        <NamedWarning
          conversationTitle={conversationTitle}
          namedKey={I18nKey.CONVERSATION$DELETE_WARNING_WITH_TITLE}
          unnamedKey={I18nKey.CONVERSATION$DELETE_WARNING}
        />
      )}
    </ConfirmDialog>
  );
}
