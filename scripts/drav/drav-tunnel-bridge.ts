import OPERATIONS from "../../config/drav-operations.json" with { type: "json" };
import { createConnections } from "./connections.ts";
import { createCredentialStore } from "./credentials/credential-store.ts";
import { createOAuthClient } from "./credentials/oauth-client.ts";
import { createTokenSource } from "./credentials/token-source.ts";
import { DravApiError } from "./drav-api-error.ts";
import { readDravConfig } from "./drav-config.ts";
import { startSession } from "./start-session.ts";
import {
  createDravApiClient,
  type DravAgentConfigSummary,
  type DravPageOptions,
  type DravSession,
  type DravSessionListOptions,
} from "./tunnels/drav-api-client.ts";
import { ensureSessionAwake } from "./tunnels/ensure-session-awake.ts";
import { createTunnelRegistry } from "./tunnels/tunnel-registry.ts";
import {
  buildVelquinManifest,
  readManifestAgent,
  VELQUIN_AGENT,
} from "./tunnels/velquin-manifest.ts";

/** Where the agent server listens in its sandbox. The page can reach no other port there. */
const AGENT_SERVER_PORT = 8000;
/** A session that was ready a moment ago needs no look before it is connected to. */
const READY_FRESH_MS = 10_000;

/** Where the sign-ins are kept, and how they are made. */
type Options = Parameters<typeof createCredentialStore>[0] & {
  /** Shows an address in the system's browser. */
  openExternal?: (address: string) => Promise<void>;
  env?: NodeJS.ProcessEnv;
};

type Registry = {
  handle(channel: string, answer: (sender: unknown, ...args: unknown[]) => unknown): void;
};

export type DravTunnelBridge = ReturnType<typeof createDravTunnelBridge>;

/**
 * The one object that talks to the provider of managed agents: it holds the sign-ins and the tunnels.
 * The page asks it by the names of its operations and never gets a token.
 */
export function createDravTunnelBridge({
  openExternal = async () => {},
  env = process.env,
  ...storage
}: Options) {
  const { apiBaseUrl, oauthClientId: clientId } = readDravConfig(env);
  const store = createCredentialStore(storage);
  const oauth = createOAuthClient(env);
  const tokens = createTokenSource({ store, oauth, clientId });
  const createApi = (getToken: Parameters<typeof createDravApiClient>[0]["getToken"]) =>
    createDravApiClient({ getToken, baseUrl: apiBaseUrl, deviceId: store.getDeviceId() });
  const api = createApi(() => tokens.tokenFor(store.getActiveId()));
  const apiOf = (connectionId: string) => createApi(() => tokens.tokenFor(connectionId));
  const { forget, ...signIns } = createConnections({
    store,
    tokens,
    oauth,
    clientId,
    openExternal,
    createApi,
  });

  /** When a session that was started here was seen ready. */
  const readyAt = new Map<string, number>();
  /** The connection that a session has answered to. It belongs to one team, and doesn't name it. */
  const owners = new Map<string, string>();
  const starting = new Map<string, Promise<DravSession>>();
  /** What runs in the sessions of a configuration, which never changes. */
  const agents = new Map<string, string | null>();

  const registry = createTunnelRegistry({
    async ensureAwake({ sessionId, getAccessToken, signal }) {
      const seen = readyAt.get(sessionId) ?? 0;
      readyAt.delete(sessionId);
      if (Date.now() - seen < READY_FRESH_MS) return;
      await ensureSessionAwake({ api: createApi(getAccessToken), sessionId, signal });
    },
  });

  async function requireActiveConnection(): Promise<string> {
    const id = store.getActiveId();
    if (id && (await store.getGrant(id))) return id;
    throw new DravApiError("Sign in to DigitalOcean first.", 401);
  }

  /** Asks the active connection first, then all others; null when none knows the session. */
  async function findSession(sessionId: string): Promise<DravSession | null> {
    const activeId = await requireActiveConnection();
    const usable = (await store.list()).filter(({ isExpired }) => !isExpired);
    const first = owners.get(sessionId) ?? activeId;
    const failures: unknown[] = [];
    for (const id of new Set([first, activeId, ...usable.map((connection) => connection.id)])) {
      try {
        const session = await apiOf(id).getSession(sessionId);
        if (!session) continue;
        owners.set(sessionId, id);
        return session;
      } catch (error) {
        const isUnknown = error instanceof DravApiError && [403, 404].includes(error.status ?? 0);
        if (!isUnknown) failures.push(error);
      }
    }
    owners.delete(sessionId);
    if (failures.length > 0) throw failures[0];
    return null;
  }

  async function findOwner(sessionId: string): Promise<string> {
    if (!owners.has(sessionId)) await findSession(sessionId);
    const owner = owners.get(sessionId);
    if (owner) return owner;
    throw new DravApiError(
      "This session is gone, or belongs to a team that isn't signed in to DigitalOcean.",
      404,
    );
  }

  /** It belongs to the team of now, whoever is signed in when it is ready. */
  async function startOwnSession(configId: string, name: string): Promise<DravSession> {
    const owner = await requireActiveConnection();
    const session = await startSession({ api: apiOf(owner), configId, name });
    owners.set(session.session_id, owner);
    readyAt.set(session.session_id, Date.now());
    return session;
  }

  async function readAgent(configId: string): Promise<string | null> {
    const known = agents.get(configId);
    if (known !== undefined) return known;
    const config = await api.getAgentConfig(configId);
    const agent = readManifestAgent(config?.manifest);
    agents.set(configId, agent);
    return agent;
  }

  const withAgent = async (config: DravAgentConfigSummary) => ({
    ...config,
    // The next list asks again.
    agent: await readAgent(config.id).catch(() => null),
  });

  const operations = {
    ...signIns,

    async signOut(id = store.getActiveId()) {
      if (id) {
        await registry.detachOwnedBy(id);
        readyAt.clear();
        owners.clear();
        await forget(id);
      }
      return signIns.getAuthState();
    },

    listSessions: (options?: DravSessionListOptions) => api.listSessions(options),
    /** Null for one that is gone, or of a team that isn't signed in. */
    getSession: findSession,
    listConfigSessions: (configId: string, options?: DravSessionListOptions) =>
      api.listConfigSessions(configId, options),

    async listAgentConfigs(options?: DravPageOptions) {
      const page = await api.listAgentConfigs(options);
      return { ...page, configs: await Promise.all(page.configs.map(withAgent)) };
    },

    async listSandboxSizes() {
      await requireActiveConnection();
      return api.listSandboxSizes();
    },

    /** The page gives a name and a size only: whatever is created here runs our own agent. */
    async createVelquinAgent({ name, size }: { name: string; size?: string }) {
      const trimmed = name.trim();
      if (!trimmed) throw new DravApiError("Give the agent a name.", 400);
      const config = await api.createAgentConfig(trimmed, buildVelquinManifest(size));
      if (!config?.id) throw new Error("DigitalOcean returned no agent.");
      agents.set(config.id, VELQUIN_AGENT);
      return {
        id: config.id,
        name: config.name ?? trimmed,
        created_by: config.created_by ?? null,
        updated_at: config.updated_at ?? null,
        agent: VELQUIN_AGENT,
      };
    },

    /** Its sessions go on. */
    async deleteAgentConfig(configId: string) {
      await api.deleteAgentConfig(configId);
      agents.delete(configId);
    },

    /** Asked again with the same name, it waits for the same session. */
    async createSession(configId: string, name: string) {
      const key = JSON.stringify([configId, name]);
      const start = starting.get(key) ?? startOwnSession(configId, name);
      starting.set(key, start);
      try {
        return await start;
      } finally {
        starting.delete(key);
      }
    },

    async pauseSession(sessionId: string) {
      readyAt.delete(sessionId);
      await apiOf(await findOwner(sessionId)).pauseSession(sessionId);
    },

    resumeSession: async (sessionId: string) =>
      apiOf(await findOwner(sessionId)).resumeSession(sessionId),

    /** While the provider refuses it, the session runs on and stays connected. */
    async destroySession(sessionId: string) {
      await apiOf(await findOwner(sessionId)).destroySession(sessionId);
      await operations.closeTunnel(sessionId);
    },

    async openTunnel({ sessionId, localPort }: { sessionId: string; localPort?: number }) {
      const owner = await findOwner(sessionId);
      try {
        const tunnel = await registry.attach({
          sessionId,
          remotePort: AGENT_SERVER_PORT,
          // Of the session's team, whichever is the active one later.
          getAccessToken: () => tokens.tokenFor(owner),
          apiUrl: apiBaseUrl,
          localPort,
          owner,
        });
        const host = `http://127.0.0.1:${tunnel.localPort}`;
        return { ...tunnel, transport: "tunnel" as const, host };
      } catch (error) {
        readyAt.delete(sessionId);
        owners.delete(sessionId);
        throw error;
      }
    },

    async closeTunnel(sessionId: string) {
      readyAt.delete(sessionId);
      await registry.detach(sessionId);
    },

    getTunnel: (sessionId: string) => registry.get(sessionId),
  };

  const bridge = {
    ...operations,

    /** Answers the requests of the desktop's window. */
    registerIpc(ipc: Registry): void {
      for (const name of OPERATIONS) {
        ipc.handle(`drav:${name}`, (_sender, ...args) => callOperation(bridge, name, args));
      }
    },

    /** Resolves when every tunnel is closed. */
    dispose: () => registry.detachAll(),
  };
  return bridge;
}

/** On the way from the page, an argument that was left out has become null. */
export async function callOperation(
  bridge: object,
  name: string,
  args: unknown[],
): Promise<unknown> {
  const operation = (bridge as Record<string, (...args: unknown[]) => unknown>)[name];
  return operation?.(...args.map((argument) => argument ?? undefined));
}
