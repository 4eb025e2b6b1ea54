import type { SettingsAnswer } from "@velquin/agent-server-client";
import type { Backend } from "#/api/backend-registry/backend.ts";

const LIFETIME_MS = 5 * 60_000;

/** How an answer shows stored secrets. */
type Exposure = "redacted" | "encrypted";

type BackendAnswers = {
  /** What was read with another address or key of the backend is of no use. */
  connectionRevision: number | undefined;
  byExposure: Partial<Record<Exposure, { answer: SettingsAnswer; fetchedAt: number }>>;
};

/** By the backend's id. */
let cache = new Map<string, BackendAnswers>();

function getAnswers({ id, connectionRevision }: Backend) {
  const known = cache.get(id);
  return known?.connectionRevision === connectionRevision ? known?.byExposure : undefined;
}

/** What has been asked for and not answered yet. */
let pending = new Map<string, Promise<SettingsAnswer>>();

function readCachedSettings(backend: Backend, exposure: Exposure): SettingsAnswer | undefined {
  const cached = getAnswers(backend)?.[exposure];
  return cached && Date.now() - cached.fetchedAt < LIFETIME_MS ? cached.answer : undefined;
}

/** Keeps what `read` brings, unless the cache is emptied meanwhile: the answer may be older than that. */
export async function cacheSettings(
  backend: Backend,
  exposure: Exposure,
  read: () => Promise<SettingsAnswer>,
): Promise<SettingsAnswer> {
  const cacheAtStart = cache;
  const answer = await read();
  if (cache !== cacheAtStart) return answer;
  const { id, connectionRevision } = backend;
  const fresh = { [exposure]: { answer, fetchedAt: Date.now() } };
  cache.set(id, { connectionRevision, byExposure: { ...getAnswers(backend), ...fresh } });
  return answer;
}

/** What the backend has said lately, or says now. Whoever asks meanwhile gets the same answer. */
export async function getKnownSettings(
  backend: Backend,
  exposure: Exposure,
  read: () => Promise<SettingsAnswer>,
): Promise<SettingsAnswer> {
  const cached = readCachedSettings(backend, exposure);
  if (cached) return cached;
  const pendingAtStart = pending;
  const key = JSON.stringify([backend.id, backend.connectionRevision, exposure]);
  const answer =
    pending.get(key) ??
    cacheSettings(backend, exposure, read).finally(() => pendingAtStart.delete(key));
  pending.set(key, answer);
  return answer;
}

export function clearSettingsCache(): void {
  cache = new Map();
  pending = new Map();
}
