import type { DravAgentConfig, DravSession } from "./drav-records.ts";
import { getDravBridge, requireDravBridge } from "./get-drav-bridge.ts";
import { isVelquinConfig, SESSION_STATUS_DESTROYED } from "./sessions.ts";

export type DravAgentGroup = {
  config: DravAgentConfig;
  /** Those used last come first. */
  sessions: DravSession[];
};

export type DravAgentGroups = {
  groups: DravAgentGroup[];
  /** Sessions of the same agents that their own lists were too short for. */
  otherSessions: DravSession[];
};

/** Only the first page of each list is read. */
const FIRST_PAGE = { pageSize: 50 };

const getActivityTime = ({ last_event_at, created_at }: DravSession): number =>
  Date.parse(last_event_at ?? created_at ?? "") || 0;

function toVisibleSessions(sessions: DravSession[]): DravSession[] {
  return sessions
    .filter(({ status }) => status !== SESSION_STATUS_DESTROYED)
    .sort((one, other) => getActivityTime(other) - getActivityTime(one));
}

async function fetchAllSessions(configId: string): Promise<DravSession[]> {
  return (await requireDravBridge().listConfigSessions(configId, FIRST_PAGE)).sessions;
}

/** Those of one agent. */
export async function fetchDravSessions(configId: string): Promise<DravSession[]> {
  return toVisibleSessions(await fetchAllSessions(configId));
}

/** The agents of the signed-in team that this workspace can work with. */
export async function fetchDravAgents(): Promise<DravAgentGroups> {
  const bridge = getDravBridge();
  if (!bridge) return { groups: [], otherSessions: [] };
  const [{ configs }, { sessions: teamSessions }] = await Promise.all([
    bridge.listAgentConfigs(FIRST_PAGE),
    bridge.listSessions(FIRST_PAGE),
  ]);
  const agents = await Promise.all(
    configs
      .filter(isVelquinConfig)
      .map(async (config) => ({ config, sessions: await fetchAllSessions(config.id) })),
  );
  const configIds = new Set<unknown>(agents.map(({ config }) => config.id));
  // Also those that have ended since the team's list was read.
  const listed = new Set(agents.flatMap(({ sessions }) => sessions.map((one) => one.session_id)));
  const otherSessions = teamSessions.filter(
    ({ session_id, config_id }) => !listed.has(session_id) && configIds.has(config_id),
  );
  return {
    groups: agents.map(({ config, sessions }) => ({
      config,
      sessions: toVisibleSessions(sessions),
    })),
    otherSessions: toVisibleSessions(otherSessions),
  };
}
