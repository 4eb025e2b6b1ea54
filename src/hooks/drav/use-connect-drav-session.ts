/*
 * Attaches a session as a backend, then navigates to its latest conversation, or to the plain
 * conversations page when it has none. The progress starts at "waking" or "tunnel" by the
 * session's status, moves to "agent" once the tunnel reports ready, and returns to null after
 * success and failure alike. Errors aren't caught here: they reach the caller, who can turn them
 * into text with `describeError`.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { withBackendSelectionParams } from "#/api/backend-registry/selection-links.ts";
import type { DravSession } from "#/api/drav/drav-records.ts";
import { getSessionPhase } from "#/api/drav/sessions.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { describeDravError } from "./describe-drav-error.ts";
import { useDravTunnelBackend } from "./use-drav-tunnel-backend.ts";

const NEW_CHAT_PATH = "/conversations";

/** A paused session is woken before its tunnel opens; then its agent server has to answer. */
export type ConnectStage = "waking" | "tunnel" | "agent";
export type ConnectProgress = { sessionId: string; stage: ConnectStage };

type Connection = {
  session: DravSession;
  /** Of the backend that the session becomes. */
  name: string;
  configId?: string;
};

/** Brings the user into a session, where he left off. */
export function useConnectDravSession() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const { attach } = useDravTunnelBackend();
  const [connecting, setConnecting] = useState<ConnectProgress | null>(null);

  async function connect({ session, name, configId }: Connection): Promise<Backend> {
    const sessionId = session.session_id;
    // Judged by the record that was passed in; the status isn't asked for again.
    const isPaused = getSessionPhase(session.status) === "paused";
    setConnecting({ sessionId, stage: isPaused ? "waking" : "tunnel" });
    try {
      const { backend, latestConversationId } = await attach({
        sessionId,
        name,
        configId,
        onTunnelReady: () => setConnecting({ sessionId, stage: "agent" }),
      });
      const path = latestConversationId
        ? `${NEW_CHAT_PATH}/${encodePathSegment(latestConversationId)}`
        : NEW_CHAT_PATH;
      // Not awaited, so the caller gets the backend without waiting for the navigation to end.
      void navigate(withBackendSelectionParams(path, { backend, orgId: null }));
      return backend;
    } finally {
      // Runs after a failed attach too, or the screen would go on showing progress.
      setConnecting(null);
    }
  }

  return {
    connect,
    /** Null while nothing is being connected. */
    connecting,
    describeError: (error: unknown) => describeDravError(error, t),
  };
}
