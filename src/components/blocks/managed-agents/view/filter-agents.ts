import type { DravSession } from "#/api/drav/drav-records.ts";
import type { DravAgentGroup, DravAgentGroups } from "#/api/drav/fetch-drav-agents.ts";
import { getSessionPhase } from "#/api/drav/sessions.ts";
import { agentLabel } from "#/utils/drav/session-labels.ts";

export type AgentFilter = { query: string; status: "all" | "ready" | "paused" };

export const NO_FILTER: AgentFilter = { query: "", status: "all" };

export type FilteredGroup = DravAgentGroup & {
  /** Counted before the filter. */
  totalSessions: number;
  /** Those that still have to be stopped before the agent can be deleted. */
  liveSessions: number;
};

const isLiveSession = ({ status }: DravSession) => getSessionPhase(status) !== "ended";

/** Who searches for an agent gets all its sessions, and who searches for a session its agent with it. */
export function filterAgents(
  { groups, otherSessions }: DravAgentGroups,
  { query, status: wanted }: AgentFilter,
): { groups: FilteredGroup[]; otherSessions: DravSession[] } {
  const searched = query.trim().toLowerCase();
  const matches = (text: string | null | undefined) =>
    (text ?? "").toLowerCase().includes(searched);
  const hasStatus = ({ status }: DravSession) =>
    wanted === "all" || getSessionPhase(status) === wanted;
  const isFound = ({ name, session_id }: DravSession) => matches(name) || matches(session_id);

  return {
    groups: groups.flatMap(({ config, sessions }) => {
      const isAgentFound = matches(agentLabel(config));
      const left = sessions.filter((one) => hasStatus(one) && (isAgentFound || isFound(one)));
      if (left.length === 0 && !(wanted === "all" && isAgentFound)) return [];
      const liveSessions = sessions.filter(isLiveSession).length;
      return [{ config, sessions: left, totalSessions: sessions.length, liveSessions }];
    }),
    otherSessions: otherSessions.filter((session) => hasStatus(session) && isFound(session)),
  };
}
