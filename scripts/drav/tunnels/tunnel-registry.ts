import { hasCode, messageOf } from "../../stack/errors.ts";
import {
  type PortForwardTunnel,
  startPortForwardTunnel,
  type TokenSource,
  type UpstreamFailure,
} from "./start-port-forward-tunnel.ts";

/** What the page gets to know of a tunnel. */
type TunnelEntrySnapshot = {
  sessionId: string;
  status: "connecting" | "connected" | "error";
  remotePort: number;
  /** There once the tunnel is connected. */
  localPort?: number;
  error?: string;
  upstreamFailure: UpstreamFailure | null;
};

type AttachOptions = {
  sessionId: string;
  remotePort: number;
  getAccessToken: TokenSource;
  apiUrl?: string | undefined;
  /** The one that a restored backend had; another is taken when it is no longer free. */
  localPort?: number | undefined;
  /** The connection whose sign-out ends the tunnel. */
  owner?: string | undefined;
};

type State =
  | { status: "connecting" }
  | { status: "connected"; tunnel: PortForwardTunnel }
  | { status: "error"; error: unknown };

type Entry = {
  options: AttachOptions;
  state: State;
  attempt: Promise<void>;
  detached: AbortController;
};

type WakeOptions = Pick<AttachOptions, "sessionId" | "apiUrl" | "getAccessToken"> & {
  /** Fires when the session was detached, and nobody waits any longer. */
  signal: AbortSignal;
};

type Options = {
  /** Resolves once the session can serve a tunnel. */
  ensureAwake: (options: WakeOptions) => Promise<unknown>;
  startTunnel?: typeof startPortForwardTunnel;
};

/** One tunnel for each session. */
export function createTunnelRegistry({
  ensureAwake,
  startTunnel = startPortForwardTunnel,
}: Options) {
  const entries = new Map<string, Entry>();

  const wake = ({ options, detached }: Entry) =>
    ensureAwake({ ...options, signal: detached.signal });

  async function connect(entry: Entry): Promise<void> {
    const { options } = entry;
    try {
      await wake(entry);
      const tunnel = await startTunnel(options).catch((error: unknown) => {
        if (!options.localPort || !hasCode(error, "EADDRINUSE")) throw error;
        return startTunnel({ ...options, localPort: 0 });
      });
      entry.state = { status: "connected", tunnel };
    } catch (error) {
      entry.state = { status: "error", error };
      throw error;
    }
  }

  function describe({ options, state }: Entry): TunnelEntrySnapshot {
    const { sessionId, remotePort } = options;
    const about = { sessionId, remotePort, status: state.status, upstreamFailure: null };
    if (state.status === "error") return { ...about, error: messageOf(state.error) };
    if (state.status === "connecting") return about;
    const { localPort, getLastUpstreamFailure } = state.tunnel;
    return { ...about, localPort, upstreamFailure: getLastUpstreamFailure() };
  }

  async function describeAfter(work: Promise<unknown>, entry: Entry): Promise<TunnelEntrySnapshot> {
    const { signal } = entry.detached;
    await work.catch((error: unknown) => {
      if (!signal.aborted) throw error;
    });
    if (signal.aborted) {
      throw new Error("The session was disconnected before it was ready. Connect to it again.");
    }
    return describe(entry);
  }

  /** Resolves once the tunnel is up. A live one is used again, with the token source that it has. */
  async function attach(options: AttachOptions): Promise<TunnelEntrySnapshot> {
    const { sessionId } = options;
    if (!sessionId) throw new Error("sessionId is required");
    const known = entries.get(sessionId);
    // The session may have been paused since.
    if (known?.state.status === "connected") return describeAfter(wake(known), known);
    if (known?.state.status === "connecting") {
      const hasFailed = await known.attempt.then(
        () => false,
        () => true,
      );
      // This caller may have a better token.
      if (hasFailed && !known.detached.signal.aborted) return attach(options);
      return describeAfter(known.attempt, known);
    }
    const entry: Entry = {
      options,
      state: { status: "connecting" },
      attempt: Promise.resolve(),
      detached: new AbortController(),
    };
    // Whoever comes while this one waits has to find it.
    entries.set(sessionId, entry);
    entry.attempt = connect(entry);
    return describeAfter(entry.attempt, entry);
  }

  /** Resolves once nothing is left of the session's tunnel. */
  async function detach(sessionId: string): Promise<void> {
    const entry = entries.get(sessionId);
    if (!entry) return;
    entries.delete(sessionId);
    entry.detached.abort();
    await entry.attempt.catch(() => {});
    if (entry.state.status === "connected") entry.state.tunnel.stop();
  }

  async function detachWhere(isMeant: (entry: Entry) => boolean): Promise<void> {
    const meant = [...entries].filter(([, entry]) => isMeant(entry));
    await Promise.all(meant.map(([sessionId]) => detach(sessionId)));
  }

  return {
    attach,
    detach,
    detachAll: () => detachWhere(() => true),
    detachOwnedBy: (owner: string) => detachWhere(({ options }) => options.owner === owner),

    get(sessionId: string): TunnelEntrySnapshot | null {
      const entry = entries.get(sessionId);
      return entry ? describe(entry) : null;
    },
  };
}
