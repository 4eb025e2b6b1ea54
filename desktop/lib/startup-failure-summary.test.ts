/*
 * Checks that the ports hint follows each failure text except that of an error coded as invalid
 * shared defaults, and that a missing error still gives a readable sentence.
 */
import { expect, test } from "vitest";
import {
  formatStartupFailureSummary,
  INVALID_SHARED_DEFAULTS_CODE,
  STARTUP_PORTS_HINT,
} from "./startup-failure-summary.ts";

const withCode = (message: string, code: string) => Object.assign(new Error(message), { code });

test.each([
  [withCode("The defaults are stale.", INVALID_SHARED_DEFAULTS_CODE), "The defaults are stale."],
  [withCode("Port 8000 is in use.", "EADDRINUSE"), `Port 8000 is in use.${STARTUP_PORTS_HINT}`],
  ["Only a text", `Only a text${STARTUP_PORTS_HINT}`],
  [undefined, `Unknown startup error${STARTUP_PORTS_HINT}`],
])("%s", (error, summary) => {
  expect(formatStartupFailureSummary(error)).toBe(summary);
});
