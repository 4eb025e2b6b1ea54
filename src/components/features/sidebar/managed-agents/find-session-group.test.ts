/*
 * Checks that a backend is matched to its agent by config id first and by session id second, and
 * that a session the list lacks is put in front of it.
 */
import { expect, test } from "vitest";
import type { DravAgentGroups } from "#/api/drav/fetch-drav-agents.ts";
import { findSessionGroup, withCurrentSession } from "./find-session-group.ts";

const AGENTS: DravAgentGroups = {
  groups: [
    { config: { id: "a", agent: "velquin" }, sessions: [{ session_id: "1" }] },
    { config: { id: "b", agent: "velquin" }, sessions: [{ session_id: "2" }] },
  ],
  otherSessions: [],
};

// In the first row the ids disagree: session 1 is a's, yet config id b wins. An unknown config id
// falls back to the session.
test.each([
  [{ dravSessionId: "1", dravConfigId: "b" }, "b"],
  [{ dravSessionId: "2" }, "b"],
  [{ dravSessionId: "2", dravConfigId: "deleted" }, "b"],
  [{ dravSessionId: "3" }, undefined],
])("finds the agent of %j", (backend, id) => {
  expect(findSessionGroup(AGENTS, backend)?.config.id).toBe(id);
});

test.each([
  [undefined, "READY"],
  [null, "DESTROYED"],
  [{ session_id: "2", status: "SESSION_STATUS_DESTROYING" }, "DESTROYING"],
])("lists the session that the user is in when the list lacks it: %j", (answer, status) => {
  const sessions = [{ session_id: "1" }];
  // A listed session gives back the very same array, whatever the answer.
  expect(withCurrentSession(sessions, "1", answer)).toBe(sessions);
  expect(withCurrentSession(sessions, "2", answer)).toEqual([
    { session_id: "2", status: `SESSION_STATUS_${status}` },
    ...sessions,
  ]);
});
