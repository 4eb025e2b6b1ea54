/*
 * Puts a bridge with fixed answers in place and compares the whole result of one fetch, so that
 * filtering, sorting and grouping are checked together. The agent's own list and the team's list
 * overlap on purpose.
 */
import { expect, test } from "vitest";
import type { DravSession } from "./drav-records.ts";
import { fetchDravAgents } from "./fetch-drav-agents.ts";
import { installTestDravBridge } from "./install-test-drav-bridge.ts";

test("lists the agents that can be worked with, and those sessions that their lists lack", async () => {
  const session = (session_id: string, config_id: string, fields: Partial<DravSession> = {}) => ({
    session_id,
    config_id,
    ...fields,
  });
  const old = session("old", "a", { last_event_at: "2026-01-01T00:00:00Z" });
  const recent = session("recent", "a", { created_at: "2026-02-01T00:00:00Z" });
  // This doesn't parse as a date, so its time counts as 0 and it comes last.
  const undated = session("undated", "a", { last_event_at: "soon" });
  const gone = session("gone", "a", { status: "SESSION_STATUS_DESTROYED" });
  // Its status alone would let it through. It is dropped because the agent's own list has the same
  // id, there already destroyed.
  const ending = { ...gone, status: "SESSION_STATUS_DESTROYING" };
  const missing = session("missing", "a");
  const page = <Items>(items: Items) => ({ ...items, nextPageToken: null });
  installTestDravBridge({
    listAgentConfigs: async () =>
      page({
        configs: [
          { id: "a", agent: "velquin" },
          { id: "b", agent: "other" },
          { id: "c", agent: null },
        ],
      }),
    listConfigSessions: async () => page({ sessions: [undated, old, gone, recent] }),
    // Only "missing" is left: "old" is listed already, and "x" and "y" belong to agents that run
    // something else or nothing known.
    listSessions: async () =>
      page({ sessions: [old, missing, session("x", "b"), session("y", "c"), ending] }),
  });
  expect(await fetchDravAgents()).toEqual({
    groups: [{ config: { id: "a", agent: "velquin" }, sessions: [recent, old, undated] }],
    otherSessions: [missing],
  });
});
