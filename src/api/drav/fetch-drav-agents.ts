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

/** Those of one agent. */
export async function fetchDravSessions(configId: string): Promise<DravSession[]> {
  const { sessions } = await requireDravBridge().listConfigSessions(configId, FIRST_PAGE);
  return toVisibleSessions(sessions);
}

/** The agents of the signed-in team that this workspace can work with. */
export async function fetchDravAgents(): Promise<DravAgentGroups> {
  const bridge = getDravBridge();
  if (!bridge) return { groups: [], otherSessions: [] };
  const [{ configs }, { sessions: teamSessions }] = await Promise.all([
    bridge.listAgentConfigs(FIRST_PAGE),
    bridge.listSessions(FIRST_PAGE),
  ]);
  const groups = await Promise.all(
    configs
      .filter(isVelquinConfig)
      .map(async (config) => ({ config, sessions: await fetchDravSessions(config.id) })),
  );
  const configIds = new Set<unknown>(groups.map(({ config }) => config.id));
  const listed = new Set(groups.flatMap(({ sessions }) => sessions.map((one) => one.session_id)));
  const otherSessions = teamSessions.filter(
    ({ session_id, config_id }) => !listed.has(session_id) && configIds.has(config_id),
  );
  return { groups, otherSessions: toVisibleSessions(otherSessions) };
}
