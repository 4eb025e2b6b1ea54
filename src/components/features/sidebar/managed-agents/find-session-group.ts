import type { Backend } from "#/api/backend-registry/backend.ts";
import type { DravSession } from "#/api/drav/drav-records.ts";
import type { DravAgentGroup, DravAgentGroups } from "#/api/drav/fetch-drav-agents.ts";
import { SESSION_STATUS_READY } from "#/api/drav/sessions.ts";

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

/** The list may not have loaded, or be older than the session that the user is in. */
export function withCurrentSession(
  sessions: DravSession[],
  { dravSessionId }: SessionBackend,
): DravSession[] {
  if (!dravSessionId || sessions.some(({ session_id }) => session_id === dravSessionId)) {
    return sessions;
  }
  return [{ session_id: dravSessionId, status: SESSION_STATUS_READY }, ...sessions];
}
