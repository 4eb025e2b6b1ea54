/*
 * Feeds sample command output to each agent's classifier and checks the status it gives. Missing,
 * unreadable or unexpected output has to end as unknown, not as signed out.
 */
import { expect, test } from "vitest";
import { type AcpAuthStatus, ACP_AUTH_PROBES } from "./auth-status.ts";

test.each<[string, object, AcpAuthStatus]>([
  ["claude-code", { stdout: '{"loggedIn": true}\n' }, "authenticated"],
  ["claude-code", { stdout: '{"loggedIn": false}' }, "unauthenticated"],
  ["claude-code", { stdout: "", stderr: "command not found" }, "unknown"],
  ["claude-code", { stdout: '{"loggedIn": "yes"}' }, "unknown"],
  ["codex", { stderr: "Logged in using ChatGPT" }, "authenticated"],
  ["codex", { stdout: "NOT logged in" }, "unauthenticated"],
  ["codex", {}, "unknown"],
  ["pi", { stdout: "present\n" }, "authenticated"],
  ["gemini-cli", { stdout: "absent\n" }, "unauthenticated"],
])("%s that says %j is %s", (key, output, status) => {
  // An agent without a probe yields undefined here, which matches no status and fails the test.
  expect(ACP_AUTH_PROBES.get(key)?.classify(output)).toBe(status);
});
