/** What the bridge answers. What the provider adds to its records is passed along untouched. */

type Storage = {
  kind: "keychain" | "encrypted-file" | "memory";
  /** How people call it. */
  label: string;
  /** The machine where it is. */
  host: string;
};

/** A stored sign-in, never with its token. */
export type DravConnectionMetadata = {
  id: string;
  kind: "oauth" | "pat";
  label: string;
  teamName: string | null;
  email: string | null;
  expiresAt: string | null;
  /** The user has to sign in again. */
  isExpired: boolean;
  /** False when it ends with the process that holds it. */
  isSaved: boolean;
};

export type DravAuthState = {
  connections: DravConnectionMetadata[];
  active: DravConnectionMetadata | null;
  /** Sign-ins survive a restart. */
  isPersistent: boolean;
  storage?: Storage;
  canUseOAuth: boolean;
};

/** A sign-in at the provider's page, of which the page that began it is told later. */
export type DravSignInStart = {
  attemptId: string;
  authorizeUrl: string;
  /** False when the browser can't bring the provider's answer back by itself. */
  returnsHere?: boolean;
};

export type DravSignInProgress =
  | { status: "pending" }
  | { status: "done"; authState: DravAuthState }
  | { status: "failed"; message?: string | null };

export type DravAgentConfig = {
  id: string;
  name?: string | null;
  /** What runs in its sessions; null when nobody could read it. */
  agent: string | null;
  created_by?: string | null;
  updated_at?: string | null;
};

export type DravSession = {
  session_id: string;
  /** The provider adds new ones at any time. */
  status?: string | null;
  name?: string | null;
  config_id?: string | null;
  created_at?: string | null;
  last_event_at?: string | null;
};

export type DravSandboxSize = {
  slug: string;
  vcpus: number;
  memory_mb: number;
  price_per_month_usd?: number | null;
};

/** Why the provider has refused or cut the last connection through a tunnel. */
type UpstreamFailure = {
  closeCode: number | null;
  httpStatus: number | null;
  message: string;
};

/** The tunnel of a session. */
export type DravTunnel = {
  sessionId: string;
  status: "connecting" | "connected" | "error";
  /** The agent server's port inside the sandbox. */
  remotePort: number;
  /** Absent until the tunnel listens. */
  localPort?: number;
  error?: string;
  upstreamFailure: UpstreamFailure | null;
};

export type DravConnectionStatus = DravTunnel & {
  transport: "tunnel";
  /** Where the page reaches the session's agent server. */
  host?: string;
};
