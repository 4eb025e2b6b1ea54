import type {
  DravAgentConfig,
  DravAuthState,
  DravConnectionStatus,
  DravSandboxSize,
  DravSession,
  DravSignInProgress,
  DravSignInStart,
  DravTunnel,
} from "./drav-records.ts";

type ListOptions = { pageSize?: number; pageToken?: string };
type SessionListOptions = ListOptions & { status?: string };
type SessionPage = { sessions: DravSession[]; nextPageToken: string | null };

/** How a page signs in that is not in the desktop's window. */
type BrowserSignIn = {
  beginSignIn: () => Promise<DravSignInStart>;
  /** Answers when the attempt has ended, and "pending" when that takes long. */
  awaitSignIn: (attemptId: string) => Promise<DravSignInProgress>;
  /** Goes on with the address where the provider has sent the browser. */
  completeSignIn: (returnAddress: string, attemptId?: string) => Promise<DravAuthState>;
  cancelSignIn: (attemptId: string) => Promise<unknown>;
};

/** The managed agents' side of the page, offered by the desktop window or by the server of the page. */
export type DravBridge = Partial<BrowserSignIn> & {
  getAuthState: () => Promise<DravAuthState>;
  /** Opens the system's browser and answers once the user has signed in there. */
  signInWithOAuth: () => Promise<DravAuthState>;
  savePat: (credential: { token: string; label?: string }) => Promise<DravAuthState>;
  setActiveConnection: (connectionId: string) => Promise<DravAuthState>;
  /** Without an id, the active connection. */
  signOut: (connectionId?: string) => Promise<DravAuthState>;

  listAgentConfigs: (
    options?: ListOptions,
  ) => Promise<{ configs: DravAgentConfig[]; nextPageToken: string | null }>;
  listSandboxSizes: () => Promise<DravSandboxSize[]>;
  createVelquinAgent: (agent: { name: string; size?: string }) => Promise<DravAgentConfig>;
  /** Its sessions go on. */
  deleteAgentConfig: (configId: string) => Promise<unknown>;

  /** Of the whole team. */
  listSessions: (options?: SessionListOptions) => Promise<SessionPage>;
  /** Null for one that is gone, or of a team that isn't signed in. */
  getSession: (sessionId: string) => Promise<DravSession | null>;
  listConfigSessions: (configId: string, options?: SessionListOptions) => Promise<SessionPage>;
  /** Answers once the session is ready, which takes up to some minutes. */
  createSession: (configId: string, name: string) => Promise<DravSession>;
  pauseSession: (sessionId: string) => Promise<unknown>;
  resumeSession: (sessionId: string) => Promise<unknown>;
  destroySession: (sessionId: string) => Promise<unknown>;

  /** Wakes a paused session. A tunnel that stands already is used again. */
  openTunnel: (session: { sessionId: string; localPort?: number }) => Promise<DravConnectionStatus>;
  getTunnel: (sessionId: string) => Promise<DravTunnel | null>;
  closeTunnel: (sessionId: string) => Promise<unknown>;
};

declare global {
  var dravBridge: DravBridge | undefined;
}

/** Null where the page has no managed agents. */
export function getDravBridge(): DravBridge | null {
  return globalThis.dravBridge ?? null;
}

export function requireDravBridge(): DravBridge {
  const bridge = getDravBridge();
  if (bridge) return bridge;
  throw new Error(
    "The managed-agents bridge is unavailable. Managed agents need the desktop build or a server that hosts the bridge.",
  );
}
