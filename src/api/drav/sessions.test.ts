/*
 * Checks the pure helpers that turn what the provider sends into what the user sees, and the
 * user's input into names: phases, session names, agent names and error messages. No bridge or
 * server is needed.
 */
import { expect, test } from "vitest";
import { getDravErrorMessage } from "./drav-error-message.ts";
import { buildNewSessionName, getSessionPhase, isValidAgentName } from "./sessions.ts";

test("a status that the provider adds is one of a session on its way", () => {
  const statuses = ["READY", "PAUSED", "FAILED", "DESTROYING", "DESTROYED", "RESUMING"];
  const phases = statuses.map((status) => getSessionPhase(`SESSION_STATUS_${status}`));
  expect(phases).toEqual(["ready", "paused", "failed", "ended", "ended", "starting"]);
  // Plain objects inherit "constructor", so a simple lookup in the table would find a function
  // instead of falling back to "starting".
  expect([null, "constructor"].map(getSessionPhase)).toEqual(["starting", "starting"]);
});

test.each([
  ["My Agent!", "my-agent"],
  [null, "agent"],
  ["…", "agent"],
  ["a".repeat(40), "a".repeat(32)],
])("a new session of %j is called after it", (name, stem) => {
  // The random part is cut to six characters and can be shorter when the number has few digits.
  expect(buildNewSessionName(name)).toMatch(new RegExp(`^${stem}-[a-z0-9]{1,6}$`));
});

test("knows the names that the provider accepts", () => {
  const accepted = ["a", "a.b_c-D", "7".repeat(64)];
  // The trailing line break is refused because "$" without the "m" flag matches only at the very
  // end.
  const refused = ["", "a".repeat(65), "-a", "a.", "_", "a b", "ä", "a\n"];
  expect([...accepted, ...refused].filter(isValidAgentName)).toEqual(accepted);
});

// The inner error's name goes only when it directly follows the wrapper, so "Quota Error: 1" stays
// whole.
test.each([
  ["Error invoking remote method 'drav:createSession': DravApiError: Quota: none", "Quota: none"],
  ["Error invoking remote method 'drav:createSession': Error: Quota", "Quota"],
  ["Error invoking remote method 'drav:createSession': Quota Error: 1", "Quota Error: 1"],
  ["Quota", "Quota"],
  ["", null],
  ["Failed to fetch", null],
])("shows only what tells the user something of %j", (message, shown) => {
  expect(getDravErrorMessage(new Error(message))).toBe(shown);
});
