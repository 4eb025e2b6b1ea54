/*
 * Turns the trouble of a hosted session into an alert with a button that opens the dialog for
 * managed agents. Without trouble it renders nothing, so it can stay mounted.
 */
import { TriangleAlert } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useDravSession } from "#/hooks/drav/use-drav-session.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { openBackendDialog } from "#/stores/backend-dialog-store.ts";
import { bannerActionClassName, ChatBanner } from "./chat-banner.tsx";

/** Tells why a hosted agent doesn't answer, when waiting doesn't help. */
export function HostedSessionBanner({ sessionId }: { sessionId: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { trouble } = useDravSession(sessionId);
  if (!trouble) return null;
  // Splits the troubles in two: "signed-out" gets its own text and a button to sign in, and any
  // other value is told as a session that is gone. The button opens the same dialog in both cases.
  const isSignedOut = trouble === "signed-out";
  return (
    <ChatBanner
      role="alert"
      testId="hosted-session-banner"
      icon={<TriangleAlert aria-hidden size={16} />}
      className="border-danger/40 bg-danger-soft text-danger-soft-foreground"
      actions={
        <button
          type="button"
          onClick={() => openBackendDialog("managed-agents")}
          className={bannerActionClassName}
        >
          {t(isSignedOut ? I18nKey.BACKEND$DIGITALOCEAN_SIGN_IN : I18nKey.DO_AGENTS$MANAGE)}
        </button>
      }
    >
      {t(isSignedOut ? I18nKey.DO_AGENTS$ERROR_SIGNED_OUT : I18nKey.DO_AGENTS$ERROR_SESSION_GONE)}
    </ChatBanner>
  );
}
