/*
 * Connects to a session, prepares its sandbox and looks up its latest conversation before it
 * touches the registry, so a failure in these steps leaves the list of backends as it was. The
 * session id then decides between adding a backend and updating the registered one.
 */
import {
  getActiveBackend,
  getRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { resetBackendHealth } from "#/api/backend-registry/health-store.ts";
import { connectDravSession } from "#/api/drav/connect-session.ts";
import { fetchLatestDravConversationId } from "#/api/drav/latest-conversation.ts";
import { prepareDravSandbox } from "#/api/drav/prepare-sandbox.ts";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";
import { freshlyAttached } from "./freshly-attached.ts";

type Attachment = {
  sessionId: string;
  /** Of the backend. */
  name: string;
  configId?: string;
  onTunnelReady?: () => void;
};

/** Makes a managed agent's session one of the page's backends. */
export function useDravTunnelBackend() {
  const { addBackend, updateBackend, removeBackend, setActive } = useActiveBackendContext();

  async function attach({ sessionId, name, configId, onTunnelReady }: Attachment) {
    const host = await connectDravSession(sessionId, { onTunnelReady, closeOnFailure: true });
    await prepareDravSandbox(host, sessionId);
    const latestConversationId = await fetchLatestDravConversationId(host);

    // One backend per session: attaching session "a" again renews its entry's host and name
    // instead of adding a second.
    const registered = getRegisteredBackends().find((one) => one.dravSessionId === sessionId);
    if (!registered) {
      const backend = addBackend({
        name,
        host,
        apiKey: "",
        kind: "local",
        authMode: "api-key",
        dravSessionId: sessionId,
        ...(configId && { dravConfigId: configId }),
      });
      freshlyAttached.add(backend.id);
      return { backend, latestConversationId };
    }
    // Must precede `setActive`, as the keeper takes the mark when it starts. For the backend that
    // is already active no keeper starts anew, and a leftover mark would later hide a lost tunnel.
    if (registered.id !== getActiveBackend().backend.id) freshlyAttached.add(registered.id);
    updateBackend(registered.id, { host, name });
    resetBackendHealth(registered.id);
    setActive(registered.id);
    // `registered` was read before the update, so the new host and name are laid over it.
    return { backend: { ...registered, host, name }, latestConversationId };
  }

  return {
    attach,
    /** The session goes on; its tunnel closes. */
    detach: (backend: Backend) => removeBackend(backend.id),
  };
}
