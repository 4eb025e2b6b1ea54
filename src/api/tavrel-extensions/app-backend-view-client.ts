import {
  AgentServerClient,
  AppBackendClient,
  type ClientOptions,
} from "@velquin/agent-server-client";
import { isWebAddress } from "#/utils/data/is-web-address.ts";

export type AppBackendSession = {
  url: string;
  expiresAt: string;
  /** Words of a frame's `sandbox` attribute, as the server has sent them. */
  iframeSandbox: string;
};

/** Opens the views of one app's backend. All views that the app shows at a time share it. */
export type AppBackendViewClient = {
  createSession: (signal: AbortSignal) => Promise<AppBackendSession>;
  /** Gives back one of the sessions. */
  revokeSession: () => Promise<void>;
  /**
   * Calls back when the server has been started anew, and so has forgotten the sessions. Returns what
   * ends the watch.
   */
  watchRestarts: (onRestart: () => void) => () => void;
  /** Ends what is still open. */
  dispose: () => void;
};

const RESTARTS_SOUGHT_EVERY_MS = 3000;

const parseWebAddress = (address: unknown): URL | null =>
  isWebAddress(address) && URL.canParse(address) ? new URL(address) : null;

/** Where the agent server shows the backends of apps, if it does, and for how long it has run. */
async function readServer(options: ClientOptions) {
  const client = new AgentServerClient(options);
  try {
    const {
      capabilities,
      app_backend_ingress_url,
      uptime = 0,
    } = await client.server.getServerInfo();
    const canShow =
      Array.isArray(capabilities) && capabilities.includes("tavrel_app_backend_bridge_v1");
    return { ingress: canShow ? parseWebAddress(app_backend_ingress_url) : null, uptime };
  } finally {
    client.close();
  }
}

/** Null when the agent server shows no backends. Works on after the user has gone to another one. */
export async function createAppBackendViewClient(
  name: string,
  options: ClientOptions,
): Promise<AppBackendViewClient | null> {
  let { ingress, uptime } = await readServer(options);
  if (!ingress) return null;
  const client = new AppBackendClient({ ...options, appBackendIngressUrl: ingress.href });
  let isDisposed = false;

  // The server knows an app's sessions only by the app's name, and ends all of them at once. So the
  // last one has to be given back before they are, and none may be opened meanwhile.
  let openSessions = 0;
  let lastCall: Promise<unknown> = Promise.resolve();
  function inTurn<Answer>(call: () => Promise<Answer>): Promise<Answer> {
    const answer = lastCall.then(call);
    lastCall = answer.catch(() => {});
    return answer;
  }

  async function revokeAll(): Promise<void> {
    if (openSessions === 0) return;
    try {
      await client.revokeAppBackendSession(name);
    } finally {
      openSessions = 0;
    }
  }

  async function giveBackSession(): Promise<void> {
    if (openSessions > 1) openSessions -= 1;
    else await revokeAll();
  }

  const close = () => client.close();

  return {
    createSession: (signal) =>
      inTurn(async () => {
        if (isDisposed) throw new Error("Tavrel App backend view is disposed");
        const session = await client.createAppBackendSession(name, signal);
        openSessions += 1;
        const url = parseWebAddress(session.ingress_url);
        if (!url || url.origin !== ingress?.origin) {
          await giveBackSession();
          throw new Error("Tavrel App backend session URL is invalid");
        }
        return {
          url: url.href,
          expiresAt: session.expires_at,
          iframeSandbox: session.iframe_sandbox,
        };
      }),

    revokeSession: () => inTurn(giveBackSession),

    watchRestarts(onRestart) {
      let isWatching = true;
      let timer = setTimeout(() => void look(), RESTARTS_SOUGHT_EVERY_MS);
      async function look() {
        const server = await readServer(options).catch(() => null);
        if (!isWatching) return;
        timer = setTimeout(() => void look(), RESTARTS_SOUGHT_EVERY_MS);
        if (!server) return;
        const isRestarted = server.uptime < uptime;
        // Started anew, it may have had to take another port.
        ({ ingress, uptime } = server);
        if (isRestarted) onRestart();
      }
      return () => {
        isWatching = false;
        clearTimeout(timer);
      };
    },

    dispose() {
      if (isDisposed) return;
      isDisposed = true;
      // Without a session to end, whatever is still asked for can be dropped.
      if (openSessions === 0) close();
      else void inTurn(revokeAll).then(close, close);
    },
  };
}
