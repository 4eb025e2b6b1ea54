import { setTimeout as pause } from "node:timers/promises";
import { OAuthError } from "./credentials/oauth-client.ts";
import { DravApiError } from "./drav-api-error.ts";
import type { DravApiClient, DravSession } from "./tunnels/drav-api-client.ts";
import { ensureSessionAwake } from "./tunnels/ensure-session-awake.ts";
import { isTerminalSessionStatus } from "./tunnels/session-status.ts";

/** The sandbox is built first. */
const READY_TIMEOUT_MS = 300_000;
const RETRY_MS = 2_000;
const MAX_PAGES = 100;

type Options = { api: DravApiClient; configId: string; name: string };

/** No answer, or one that says nothing about the session: it may be there, or on its way. */
function isUncertain(error: unknown): boolean {
  if (error instanceof SyntaxError) return true;
  const isAnswer = error instanceof DravApiError || error instanceof OAuthError;
  return isAnswer && (error.status === undefined || error.status === 429 || error.status >= 500);
}

async function findSession({ api, configId, name }: Options): Promise<DravSession | undefined> {
  let pageToken: string | undefined;
  for (let pages = 0; pages < MAX_PAGES; pages += 1) {
    const page = await api.listConfigSessions(configId, { pageToken });
    const found = page.sessions.find(
      (session) => session.name === name && !isTerminalSessionStatus(session.status),
    );
    if (found || !page.nextPageToken) return found;
    pageToken = page.nextPageToken;
  }
  throw new Error("DigitalOcean's list of sessions does not end.");
}

async function requestSession(options: Options): Promise<DravSession> {
  const { api, configId, name } = options;
  let failure: unknown = new Error("DigitalOcean returned no session.");
  try {
    const session = await api.createSessionFromConfig(configId, name);
    if (session?.session_id) return session;
  } catch (error) {
    if (!isUncertain(error)) throw error;
    failure = error;
  }
  const session = await findSession(options).catch(() => undefined);
  if (session) return session;
  throw failure;
}

/**
 * Answers the session once it is ready. It costs money from the first request on, whether or not an
 * answer has arrived: when the configuration has one of this name already, that one is waited for.
 */
export async function startSession(options: Options): Promise<DravSession> {
  const { api } = options;
  const { session_id: sessionId } = (await findSession(options)) ?? (await requestSession(options));
  const deadline = Date.now() + READY_TIMEOUT_MS;
  for (;;) {
    const timeoutMs = Math.max(deadline - Date.now(), 0);
    try {
      return await ensureSessionAwake({ api, sessionId, timeoutMs });
    } catch (error) {
      if (!isUncertain(error)) throw error;
    }
    await pause(RETRY_MS);
  }
}
