import { isDefinitiveLocalBackendError } from "#/api/agent-server-compatibility/agent-server-errors.ts";
import { validateLocalBackend } from "#/api/agent-server-compatibility/agent-server-info.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import type { DravConnectionStatus } from "./drav-records.ts";
import { getDravBridge, requireDravBridge } from "./get-drav-bridge.ts";

const AGENT_SERVER_WAIT_MS = 60_000;
const AGENT_SERVER_PROBE_TIMEOUT_MS = 5000;
const AGENT_SERVER_PROBE_INTERVAL_MS = 2000;

/** The provider knows no such session, or doesn't let this user in. */
const CLOSE_SESSION_UNAVAILABLE = 4001;
/** Nothing listens in the sandbox, which is also so for a while after it woke. */
const CLOSE_GUEST_DIAL_FAILED = 4002;
const GUEST_PORT_CLOSED_GRACE_MS = 20_000;

/** A session that can't be worked with, for a reason that the user can do something about. */
export class DravAttachError extends Error {
  override readonly name = "DravAttachError";
  readonly reason: "refused" | "not-velquin";

  constructor(reason: DravAttachError["reason"], message: string) {
    super(message);
    this.reason = reason;
  }
}

function getConnectionHost({ host, localPort }: DravConnectionStatus): string | null {
  return host || (localPort ? `http://127.0.0.1:${localPort}` : null);
}

/** The port that the session's tunnel had, so that it can be asked for again. */
export function getDravBackendLocalPort({ host }: Pick<Backend, "host">): number | undefined {
  if (!URL.canParse(host)) return undefined;
  const { hostname, port } = new URL(host);
  return (hostname === "127.0.0.1" && Number(port)) || undefined;
}

async function openTunnel(sessionId: string, localPort?: number): Promise<string> {
  const status = await requireDravBridge().openTunnel({ sessionId, localPort });
  const host = status.status === "error" ? null : getConnectionHost(status);
  if (host) return host;
  throw new Error(status.error || `Failed to connect to session ${sessionId}`);
}

async function getUpstreamFailure(sessionId: string) {
  const tunnel = await getDravBridge()
    ?.getTunnel(sessionId)
    .catch(() => null);
  return tunnel?.upstreamFailure ?? null;
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Resolves once the session's agent server answers. */
export async function waitForDravAgentServer(host: string, sessionId: string): Promise<void> {
  const deadline = Date.now() + AGENT_SERVER_WAIT_MS;
  let closedSince: number | null = null;
  for (;;) {
    try {
      await validateLocalBackend({ host, apiKey: "" }, AGENT_SERVER_PROBE_TIMEOUT_MS);
      return;
    } catch (error) {
      if (isDefinitiveLocalBackendError(error)) throw error;
      const { closeCode, httpStatus, message = "" } = (await getUpstreamFailure(sessionId)) ?? {};
      if (closeCode === CLOSE_SESSION_UNAVAILABLE || httpStatus === 401 || httpStatus === 403) {
        throw new DravAttachError("refused", message);
      }
      const now = Date.now();
      closedSince = closeCode === CLOSE_GUEST_DIAL_FAILED ? (closedSince ?? now) : null;
      if (closedSince !== null && now - closedSince >= GUEST_PORT_CLOSED_GRACE_MS) {
        throw new DravAttachError("not-velquin", message);
      }
      // What the provider says is nearer to the cause.
      if (now >= deadline) throw message ? new Error(message, { cause: error }) : error;
    }
    await pause(AGENT_SERVER_PROBE_INTERVAL_MS);
  }
}

type ConnectOptions = {
  /** Asked for, but not promised. */
  localPort?: number;
  /** The session is awake, and its agent server is waited for. */
  onTunnelReady?: () => void;
  /** Leaves no tunnel behind when the agent server doesn't answer. */
  closeOnFailure?: boolean;
};

/** Wakes the session and resolves to the address of its agent server, once that answers. */
export async function connectDravSession(
  sessionId: string,
  { localPort, onTunnelReady, closeOnFailure = false }: ConnectOptions = {},
): Promise<string> {
  const host = await openTunnel(sessionId, localPort);
  onTunnelReady?.();
  try {
    await waitForDravAgentServer(host, sessionId);
    return host;
  } catch (error) {
    if (closeOnFailure) {
      await getDravBridge()
        ?.closeTunnel(sessionId)
        .catch(() => {});
    }
    throw error;
  }
}
