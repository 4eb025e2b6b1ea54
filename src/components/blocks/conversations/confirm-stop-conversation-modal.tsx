/*
 * Asks before a conversation is stopped, in words that fit what the active backend would stop: its
 * sandbox or just the agent. Both sets of texts have the same keys, so the choice is made once and
 * the markup is shared.
 */
import { useTranslation } from "react-i18next";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { ConfirmDialog } from "#/components/shared/modals/confirm-dialog.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

const SANDBOX_TEXTS = {
  title: I18nKey.CONVERSATION$CONFIRM_STOP_SANDBOX,
  warning: I18nKey.CONVERSATION$STOP_SANDBOX_WARNING,
  confirm: I18nKey.COMMON$STOP_SANDBOX,
};
const AGENT_TEXTS = {
  title: I18nKey.CONVERSATION$CONFIRM_CLOSE_CONVERSATION,
  warning: I18nKey.CONVERSATION$CLOSE_CONVERSATION_WARNING,
  confirm: I18nKey.ACTION$CONFIRM_CLOSE,
};

type ConfirmStopConversationModalProps = { onConfirm: () => void; onCancel: () => void };

export function ConfirmStopConversationModal(props: ConfirmStopConversationModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend } = useActiveBackend();
  // Title, warning and button come from one set, so the question can't speak of a sandbox while
  // the button speaks of closing.
  const { title, warning, confirm } = offers(backend, "sandboxes") ? SANDBOX_TEXTS : AGENT_TEXTS;
  return (
    <ConfirmDialog
      {...props}
      testId="stop-conversation-modal"
      title={t(title)}
      confirmLabel={t(confirm)}
    >
      {t(warning)}
    </ConfirmDialog>
  );
}
