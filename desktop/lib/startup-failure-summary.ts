/*
 * Turns whatever was thrown during the start into a text for the user, with advice on ports unless
 * the error's code blames the shared defaults.
 */
import { INVALID_SHARED_DEFAULTS_CODE } from "../../scripts/shared-defaults.ts";
import { hasCode, messageOf } from "../../scripts/stack/errors.ts";

export { INVALID_SHARED_DEFAULTS_CODE };

/**
 * Begins with a space because it is appended directly to the message.
 */
export const STARTUP_PORTS_HINT = " Ensure ports 8000, 18000, and 18001 are free, then try again.";

/** What the user reads when the start has failed. */
export function formatStartupFailureSummary(error?: unknown): string {
  const message = error == null ? "Unknown startup error" : messageOf(error);
  return hasCode(error, INVALID_SHARED_DEFAULTS_CODE) ? message : message + STARTUP_PORTS_HINT;
}
