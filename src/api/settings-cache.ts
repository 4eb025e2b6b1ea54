import type { SettingsAnswer } from "@velquin/agent-server-client";
import type { Backend } from "./backend-registry/backend.ts";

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

export function readCachedSettings(
  backend: Backend,
  exposure: Exposure,
): SettingsAnswer | undefined {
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

export function clearSettingsCache(): void {
  cache = new Map();
}
