import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import { type Backend, backendSchema } from "./backend.ts";
import {
  LOCKED_CLOUD_BACKEND_ID,
  makeDefaultLocalBackend,
  makeLockedCloudBackend,
  SEEDED_DEFAULT_BACKEND_ID,
} from "./fixed-backends.ts";
import { readStoredActiveBackend, writeStoredActiveBackend } from "./selection-storage.ts";

/** One list for all tabs. */
const BACKENDS_STORAGE_KEY = "velquin-backends";

const isValidBackend = (value: unknown): value is Backend => backendSchema.safeParse(value).success;

/** Null when the text is no list. What else can't be read is left out. */
function parseBackends(text: string | null): Backend[] | null {
  if (text === null) return null;
  const records = parseStoredJson(text);
  if (!Array.isArray(records)) {
    console.warn("[backends] The stored list of backends is damaged and was not read.");
    return null;
  }
  const backends = records.filter(isValidBackend);
  if (backends.length < records.length) {
    console.warn(
      `[backends] ${records.length - backends.length} stored backends have an unknown form and were left out.`,
    );
  }
  return backends;
}

/** The list as any tab wrote it last; null when there is none that can be read. */
export function rereadStoredBackends(): Backend[] | null {
  return parseBackends(readBrowserStorage("localStorage", BACKENDS_STORAGE_KEY));
}

/** False when the browser did not keep it. */
export function writeStoredBackends(backends: Backend[]): boolean {
  return writeBrowserStorage("localStorage", BACKENDS_STORAGE_KEY, JSON.stringify(backends));
}

const LOOPBACK_NAMES = ["localhost", "127.0.0.1", "[::1]"];

/** Whether two addresses lead to one server of this machine. Another port is another server. */
function isSameLoopbackServer(one: string, other: string): boolean {
  if (!URL.canParse(one) || !URL.canParse(other)) return false;
  const addresses = [new URL(one), new URL(other)];
  return (
    addresses.every(({ hostname }) => LOOPBACK_NAMES.includes(hostname)) &&
    new Set(addresses.map(({ port }) => port)).size === 1
  );
}

/** The launcher may have started with another session key than the one that was stored. */
function syncLauncherDefaultLocalBackend(backends: Backend[]): Backend[] {
  const served = makeDefaultLocalBackend();
  if (!served) return backends;
  const isStale = ({ id, kind, host, apiKey }: Backend) =>
    id === SEEDED_DEFAULT_BACKEND_ID &&
    kind === "local" &&
    (host === served.host || isSameLoopbackServer(host, served.host)) &&
    apiKey !== served.apiKey;
  if (!backends.some(isStale)) return backends;
  const synced = backends.map((backend) =>
    isStale(backend) ? { ...backend, apiKey: served.apiKey } : backend,
  );
  writeStoredBackends(synced);
  return synced;
}

/** The backends that the page starts with. */
export function readStoredBackends(): Backend[] {
  const lockedCloud = makeLockedCloudBackend();
  if (lockedCloud) {
    writeStoredBackends([lockedCloud]);
    if (readStoredActiveBackend()?.backendId !== LOCKED_CLOUD_BACKEND_ID) {
      writeStoredActiveBackend({ backendId: LOCKED_CLOUD_BACKEND_ID, orgId: null });
    }
    return [lockedCloud];
  }

  const text = readBrowserStorage("localStorage", BACKENDS_STORAGE_KEY);
  const stored = parseBackends(text);
  if (stored?.length) return syncLauncherDefaultLocalBackend(stored);
  const served = makeDefaultLocalBackend();
  if (!served) return [];
  // A damaged list stays until the user changes something: a key may still be rescued from it.
  if (text === null || stored) writeStoredBackends([served]);
  return [served];
}
