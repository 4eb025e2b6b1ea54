import { useConversationWebSocket } from "#/contexts/conversation-websocket/conversation-websocket-context.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { ErrorMessageBanner } from "./error-message-banner.tsx";
import { useAcpAuthRecovery } from "./use-acp-auth-recovery.ts";
import { useBudgetExceededNotice } from "./use-budget-exceeded-notice.ts";

/** What went wrong last in the open conversation, with what the user can do about it. */
export function ConversationErrorBanner() {
  const { errorMessage, errorCode, errorClassification, removeErrorMessage } =
    useErrorMessageStore();
  const socket = useConversationWebSocket();
  const recovery = useAcpAuthRecovery(errorCode);
  const budget = useBudgetExceededNotice(errorMessage);
  if (!errorMessage) return null;
  return (
    <ErrorMessageBanner
      key={errorMessage}
      message={budget?.message ?? [errorMessage, recovery.hint].filter(Boolean).join("\n")}
      code={errorCode}
      classification={errorClassification}
      link={budget?.link ?? recovery.link}
      onReauth={recovery.onReauth}
      onDismiss={removeErrorMessage}
      onRetry={errorMessage === "Unable to connect to server" ? socket?.reconnect : undefined}
    />
  );
}
