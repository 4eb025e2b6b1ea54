// @vitest-environment jsdom
// @vitest-environment-options {"url": "https://cloud.example/"}
import { expect, it } from "vitest";
import { type Backend, NO_BACKEND } from "#/api/backend-registry/backend.ts";
import { isFirstRun } from "./use-gate-screen.ts";

/**
 * Its host is that of the locked cloud in the last rows, which write it without a scheme and still
 * have to match.
 */
const other: Backend = {
  id: "other",
  name: "Other",
  host: "https://other.example",
  apiKey: "key",
  kind: "cloud",
};

it.each([
  ["no cloud", undefined, NO_BACKEND, false, true],
  ["no cloud", undefined, NO_BACKEND, true, false],
  // Its cookie signs in: there is nothing to set up.
  ["the cloud that serves it", "https://cloud.example", NO_BACKEND, false, false],
  ["another cloud", "other.example", NO_BACKEND, true, true],
  ["another cloud", "other.example", other, false, true],
  ["another cloud", "other.example", other, true, false],
])("bound to %s (%s)", (_name, lockedCloud, backend, isOnboardingCompleted, isNew) => {
  // Set for each row, undefined included, so that no row inherits the binding of the one before.
  // It has to precede the call, which looks up the locked host.
  globalThis.__AGENT_TAVREL_LOCK_TO_CLOUD__ = lockedCloud;
  expect(isFirstRun(backend, isOnboardingCompleted)).toBe(isNew);
});
