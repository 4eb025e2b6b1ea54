/*
 * Checks when a new connection replaces the current backend. The rows hold a label, the backend,
 * the new kind, the locked host and the expected answer; the last one shows that a locked host
 * outweighs a different kind.
 */
import { expect, test } from "vitest";
import { type Backend, NO_BACKEND } from "#/api/backend-registry/backend.ts";
import { isBackendReplaced } from "./is-backend-replaced.ts";

const local: Backend = {
  id: "default-local",
  name: "Local",
  host: "h",
  apiKey: "k",
  kind: "local",
};

test.each([
  ["nothing", NO_BACKEND, "local", null, false],
  ["an agent server at its new address", local, "local", null, true],
  ["an agent server that is down, by a cloud", local, "cloud", null, false],
  ["a hosted session", { ...local, dravSessionId: "s" }, "local", null, false],
  ["an agent server on a cloud's own page", local, "cloud", "https://cloud", true],
] as const)("replaces %s", (_name, backend, kind, lockedHost, isReplaced) => {
  expect(isBackendReplaced(backend, { kind }, lockedHost)).toBe(isReplaced);
});
