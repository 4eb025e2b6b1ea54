import type { ActiveBackend, Backend, BackendSelection } from "./backend.ts";
import { LOCKED_CLOUD_BACKEND_ID } from "./fixed-backends.ts";

const BACKEND_QUERY_PARAM = "backend";
const ORG_QUERY_PARAM = "org";

/** A path of the page that opens on the same backend in a new tab too, which has no choice of its own. */
export function withBackendSelectionParams(path: string, { backend, orgId }: ActiveBackend) {
  if (!backend.id) return path;
  const [, pathname = "", search, hash = ""] = /^([^?#]*)(\?[^#]*)?(#.*)?$/s.exec(path) ?? [];
  const query = new URLSearchParams(search);
  query.set(BACKEND_QUERY_PARAM, backend.id);
  if (orgId) query.set(ORG_QUERY_PARAM, orgId);
  return `${pathname}?${query}${hash}`;
}

/** The choice that a link carries, unless it comes from another machine or its backend is gone. */
export function readBackendSelectionFromUrl(
  backends: Backend[],
  search: string,
): BackendSelection | null {
  const query = new URLSearchParams(search);
  const backend = backends.find(({ id }) => id === query.get(BACKEND_QUERY_PARAM));
  return backend ? { backendId: backend.id, orgId: query.get(ORG_QUERY_PARAM) || null } : null;
}

/** The cloud that serves the page links back to it with nothing but an organisation. */
export function readLockedCloudOrgFromUrl(
  backends: Backend[],
  search: string,
): BackendSelection | null {
  const query = new URLSearchParams(search);
  const orgId = query.get(ORG_QUERY_PARAM);
  if (!orgId || query.has(BACKEND_QUERY_PARAM)) return null;
  const isLocked = backends.some(({ id }) => id === LOCKED_CLOUD_BACKEND_ID);
  return isLocked ? { backendId: LOCKED_CLOUD_BACKEND_ID, orgId } : null;
}

/**
 * The page's own links bring no task along. One that does may come from anybody, and its task would
 * run where the stranger wants it.
 */
const asksForTask = (query: URLSearchParams) =>
  ["message", "plugins", "plugin_source"].some((name) => query.has(name));

/** The part of the address that may choose a backend. */
export function currentLocationSearch(): string {
  if (typeof window === "undefined") return "";
  const { search } = window.location;
  return asksForTask(new URLSearchParams(search)) ? "" : search;
}

export function removeOrgFromCurrentUrl(): void {
  const address = new URL(window.location.href);
  if (!address.searchParams.has(ORG_QUERY_PARAM)) return;
  address.searchParams.delete(ORG_QUERY_PARAM);
  window.history.replaceState(window.history.state, "", address);
}
