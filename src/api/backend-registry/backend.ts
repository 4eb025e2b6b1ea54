import * as z from "zod/mini";
import { countUpTo, filledText, orNull } from "#/utils/data/tolerant-schemas.ts";

export const backendSchema = z.object({
  id: filledText,
  name: z.string(),
  /** Scheme, host and port, and the path that stands in front of every route if there is one. */
  host: z.string(),
  /** An agent server's session key or a cloud account's API key; empty where none is needed. */
  apiKey: z.string(),
  /** "local" speaks the agent server's protocol; "cloud" is reached through the cloud client only. */
  kind: z.enum(["local", "cloud"]),
  /**
   * With "cookie" the page comes from the cloud itself, and the browser's cookie signs in. Absent:
   * "api-key".
   */
  authMode: z.optional(z.enum(["api-key", "cookie"])),
  /**
   * Rises with every change of address or key; absent: 0. As part of a cache key it keeps what was
   * read with the old ones from being shown for the new ones.
   */
  connectionRevision: z.optional(countUpTo(Number.MAX_SAFE_INTEGER)),
});

export type Backend = z.infer<typeof backendSchema> & {
  /** The managed agent behind a tunnel of this machine, and the configuration that it runs. */
  dravSessionId?: string;
  dravConfigId?: string;
};
export type BackendKind = Backend["kind"];
export type BackendAuthMode = NonNullable<Backend["authMode"]>;

export const backendSelectionSchema = z.object({
  backendId: z.string(),
  /** The organisation of a cloud account. */
  orgId: orNull(filledText),
});

/** What a tab has chosen. The backend may be gone by now. */
export type BackendSelection = z.infer<typeof backendSelectionSchema>;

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
