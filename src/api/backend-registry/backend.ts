/** "local" speaks the agent server's protocol; "cloud" is reached through the cloud client only. */
export type BackendKind = "local" | "cloud";

/** With "cookie" the page comes from the cloud itself, and the browser's cookie signs in. */
export type BackendAuthMode = "api-key" | "cookie";

export type Backend = {
  id: string;
  name: string;
  /** Scheme, host and port, and the path that stands in front of every route if there is one. */
  host: string;
  /** An agent server's session key or a cloud account's API key; empty where none is needed. */
  apiKey: string;
  kind: BackendKind;
  /** Absent: "api-key". */
  authMode?: BackendAuthMode;
  /**
   * Rises with every change of address or key; absent: 0. As part of a cache key it keeps what was
   * read with the old ones from being shown for the new ones.
   */
  connectionRevision?: number;
  /** The managed agent behind a tunnel of this machine, and the configuration that it runs. */
  dravSessionId?: string;
  dravConfigId?: string;
};

/** What a tab has chosen. The backend may be gone by now. */
export type BackendSelection = {
  backendId: string;
  /** The organisation of a cloud account. */
  orgId: string | null;
};

/** Where the calls of a tab go. */
export type ActiveBackend = { backend: Backend; orgId: string | null };

const NO_BACKEND_ID = "no-backend";

/** Stands in when nothing is registered; never stored, and never part of a list. */
export const NO_BACKEND: Backend = {
  id: NO_BACKEND_ID,
  name: "No Backend Available",
  host: "",
  apiKey: "",
  kind: "local",
};

export function isNoBackend(backend: Backend): boolean {
  return backend.id === NO_BACKEND_ID;
}
