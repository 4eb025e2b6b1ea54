/*
 * Chooses the one error to show in a conversation and joins it with what can be done about it. An
 * error in the store goes before one found in the events, and both come out in the same shape,
 * with a `close` that fits either. The banner then lets the notices about the budget and the
 * sign-in replace or extend the text and the link.
 */
import { useMemo } from "react";
import { useConversationWebSocket } from "#/contexts/conversation-websocket/conversation-websocket-context.ts";
import { findStandingError } from "#/hooks/conversation-effects/find-standing-error.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { useConversationLocalState } from "#/hooks/use-conversation-local-state.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { shortenHtmlPage } from "#/utils/errors/shorten-html-page.ts";
import { ErrorMessageBanner } from "./error-message-banner.tsx";
import { useAcpAuthRecovery } from "./use-acp-auth-recovery.ts";
import { useBudgetExceededNotice } from "./use-budget-exceeded-notice.ts";

/** What has just gone wrong, or else the error with which the conversation's history ends. */
function useNewestError() {
  const conversationId = useOptionalConversationId().conversationId ?? "";
  const reported = useErrorMessageStore();
  const events = useEventStore((store) => store.events);
  // Searched again only when the list of events is another one, not on each render.
  const standing = useMemo(() => findStandingError(events), [events]);
  const { state, setClosedErrorId } = useConversationLocalState(conversationId);

  // Closes both sources at once. Otherwise dismissing a reported error would uncover the standing
  // one behind it.
  const close = () => {
    reported.removeErrorMessage();
    // Only the id of this error is kept, so a later one with another id is shown again.
    if (standing) setClosedErrorId(standing.id);
  };
  if (reported.errorMessage !== null) {
    const { errorMessage: message, errorCode: code, errorClassification } = reported;
    return { message, code, classification: errorClassification, close };
  }
  if (!standing || standing.id === state.closedErrorId) return null;
  const { detail: message, code, classification = null } = standing;
  return { message, code, classification, close };
}

/** What went wrong last in the open conversation, with what the user can do about it. */
export function ConversationErrorBanner() {
  const error = useNewestError();
  const socket = useConversationWebSocket();
  const recovery = useAcpAuthRecovery(error?.code ?? null);
  const budget = useBudgetExceededNotice(error?.message ?? null);
  // Stands after the hooks, which have to run in the same order on each render. An empty message
  // shows nothing either.
  if (!error?.message) return null;
  const message = shortenHtmlPage(error.message);
  // The key gives each new message a fresh banner, so one that was expanded doesn't leave the next
  // expanded. A budget notice replaces the message together with the hint, while its link only
  // goes before the recovery's. Retry is offered for one exact text, so a change to that wording
  // would remove the button.
  return (
    <ErrorMessageBanner
      key={message}
      message={budget?.message ?? [message, recovery.hint].filter(Boolean).join("\n")}
      code={error.code}
      classification={error.classification}
      link={budget?.link ?? recovery.link}
      onReauth={recovery.onReauth}
      onDismiss={error.close}
      onRetry={message === "Unable to connect to server" ? socket?.reconnect : undefined}
    />
  );
}
