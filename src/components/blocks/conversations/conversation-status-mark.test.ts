/*
 * Checks the order in which the statuses win over each other, one row for each combination:
 * archived before a sandbox error, that before a start, and a start before any execution status
 * but an error.
 */
import { expect, test } from "vitest";
import { getShownStatusMark } from "./conversation-status-mark.ts";

// With a missing sandbox, isArchived false still gives "working": an explicit value beats what the
// sandbox tells.
test.each([
  [{ executionStatus: "finished" }, "check"],
  [{ executionStatus: "finished", isAsking: true }, "active"],
  [{ executionStatus: "running", isAsking: true }, "working"],
  [{ executionStatus: "waiting_for_confirmation" }, "active"],
  [{ executionStatus: "stuck" }, "error"],
  [{ executionStatus: "from a newer server" }, "unknown"],
  [{ executionStatus: null }, "unknown"],
  [{ executionStatus: null, isStarting: true }, "starting"],
  [{ executionStatus: "error", isStarting: true }, "error"],
  [{ executionStatus: "running", sandboxStatus: "ERROR", isStarting: true }, "error"],
  [{ executionStatus: "running", sandboxStatus: "MISSING" }, "archived"],
  [{ executionStatus: "running", sandboxStatus: "MISSING", isArchived: false }, "working"],
  [{ executionStatus: "error", sandboxStatus: "ERROR", isArchived: true }, "archived"],
])("%j shows as %s", (status, mark) => {
  expect(getShownStatusMark(status)).toBe(mark);
});
