import type { Backend } from "#/api/backend-registry/backend.ts";
import type { DravSession } from "#/api/drav/drav-records.ts";
import type { DravAgentGroup, DravAgentGroups } from "#/api/drav/fetch-drav-agents.ts";
import { SESSION_STATUS_DESTROYED, SESSION_STATUS_READY } from "#/api/drav/sessions.ts";

type SessionBackend = Pick<Backend, "dravSessionId" | "dravConfigId">;

/** The agent whose session the backend is. */
export function findSessionGroup(
  agents: DravAgentGroups | undefined,
  { dravSessionId, dravConfigId }: SessionBackend,
): DravAgentGroup | undefined {
  return (
    agents?.groups.find(({ config }) => config.id === dravConfigId) ??
    agents?.groups.find(({ sessions }) =>
      sessions.some(({ session_id }) => session_id === dravSessionId),
    )
  );
}

/**
 * The session that the user is in may be missing from the list, when that is older or has not loaded, and
 * when somebody has stopped it. `answer` is what the provider then says of it: null if it knows it no more.
 */
export function withCurrentSession(
  sessions: DravSession[],
  session_id: string,
  answer: DravSession | null | undefined,
): DravSession[] {
  if (sessions.some((session) => session.session_id === session_id)) return sessions;
  const status = answer === null ? SESSION_STATUS_DESTROYED : SESSION_STATUS_READY;
  return [answer ?? { session_id, status }, ...sessions];
}
