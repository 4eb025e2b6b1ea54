/*
 * Holds two banners about the connection: an alert that the server has ended, which offers no
 * action, and a status while the connection is being recovered. Neither keeps state; the caller
 * decides when the first is shown and passes the recovery state to the second.
 */
import { ServerOff } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { ConnectionRecoveryState } from "#/contexts/conversation-websocket/use-connection-recovery.ts";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { bannerActionClassName, ChatBanner } from "./chat-banner.tsx";

export function ServerEndedBanner() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <ChatBanner
      role="alert"
      testId="server-ended-banner"
      icon={<ServerOff aria-hidden size={16} />}
      className="border-danger/40 bg-danger-soft text-danger-soft-foreground"
    >
      {t(I18nKey.CHAT_INTERFACE$SERVER_ENDED)}
    </ChatBanner>
  );
}

export function ReconnectingBanner({
  state,
  onRetry,
}: {
  /**
   * Both states but "idle" show the spinner. "retryable" also changes the text and adds the
   * button, so `onRetry` can't be called from here in any other state.
   */
  state: ConnectionRecoveryState;
  onRetry: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Comes after the hook, which has to run on each render, also while there is nothing to show.
  if (state === "idle") return null;
  return (
    <ChatBanner
      role="status"
      testId="reconnecting-banner"
      icon={<LoadingSpinner size="small" className="size-4" outerClassName="size-4" />}
      actions={
        state === "retryable" && (
          <button type="button" onClick={onRetry} className={bannerActionClassName}>
            {t(I18nKey.CHAT_INTERFACE$MESSAGE_RETRY)}
          </button>
        )
      }
    >
      {t(
        state === "retryable"
          ? I18nKey.CHAT_INTERFACE$STILL_RECONNECTING
          : I18nKey.CHAT_INTERFACE$RECONNECTING,
      )}
    </ChatBanner>
  );
}
