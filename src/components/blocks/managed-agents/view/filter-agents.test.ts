/*
 * Checks filterAgents against one fixed set of agents and sessions. A table of queries and
 * statuses compares what is left, flattened to one string per agent followed by the ids of
 * sessions without an agent. A second test checks the counts, which are taken before the filter.
 */
import { expect, test } from "vitest";
import type { DravSession } from "#/api/drav/drav-records.ts";
import type { DravAgentGroups } from "#/api/drav/fetch-drav-agents.ts";
import { type AgentFilter, filterAgents } from "./filter-agents.ts";

const session = (session_id: string, phase: string, name?: string): DravSession => ({
  session_id,
  name,
  status: `SESSION_STATUS_${phase}`,
});
const group = (name: string, ...sessions: DravSession[]) => ({
  config: { id: `config-${name}`, name, agent: "velquin" },
  sessions,
});

const AGENTS: DravAgentGroups = {
  groups: [
    group("Reviewer", session("aaa1", "READY", "night shift"), session("bbb2", "PAUSED")),
    group("Writer", session("ccc3", "FAILED"), session("ddd4", "DESTROYING")),
    group("Empty"),
  ],
  otherSessions: [session("eee5", "READY")],
};

// Empty stays only in the first row, since an agent with no sessions left needs the status all and
// a match on its own name; an empty query matches every text.
test.each<[string, AgentFilter["status"], string[]]>([
  ["", "all", ["Reviewer: aaa1 bbb2", "Writer: ccc3 ddd4", "Empty: ", "eee5"]],
  ["", "ready", ["Reviewer: aaa1", "eee5"]],
  ["", "paused", ["Reviewer: bbb2"]],
  [" REVIEW ", "all", ["Reviewer: aaa1 bbb2"]],
  ["review", "paused", ["Reviewer: bbb2"]],
  ["night", "all", ["Reviewer: aaa1"]],
  ["ccc", "all", ["Writer: ccc3"]],
  ["ccc", "ready", []],
  ["eee", "all", ["eee5"]],
])("finds for %j with the status %s", (query, status, found) => {
  const { groups, otherSessions } = filterAgents(AGENTS, { query, status });
  expect([
    ...groups.map(
      ({ config, sessions }) =>
        `${config.name}: ${sessions.map(({ session_id }) => session_id).join(" ")}`,
    ),
    ...otherSessions.map(({ session_id }) => session_id),
  ]).toEqual(found);
});

test("counts the sessions that the filter hides, and those that have to be stopped first", () => {
  // The query leaves only ccc3 of Writer's two sessions, yet both are counted.
  const [writer] = filterAgents(AGENTS, { query: "ccc3", status: "all" }).groups;
  expect(writer).toMatchObject({ totalSessions: 2, liveSessions: 1 });
});
