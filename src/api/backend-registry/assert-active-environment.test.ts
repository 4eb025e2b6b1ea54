// @vitest-environment jsdom
import { expect, test } from "vitest";
import {
  getActiveBackend,
  setActiveBackendSelection,
  setRegisteredBackends,
} from "./active-backend-store.ts";
import type { Backend } from "./backend.ts";
import { assertActiveEnvironment } from "./assert-active-environment.ts";

test("an operation goes on only where it began", () => {
  const one: Backend = { id: "1", name: "One", host: "http://one", apiKey: "", kind: "cloud" };
  // Builds new backend objects on each call, so the comparison with `start` can only succeed by
  // id, revision and organisation, not by identity.
  const select = (backendId: string, orgId: string | null, connectionRevision?: number) => {
    setRegisteredBackends(() => [
      { ...one, connectionRevision },
      { ...one, id: "2" },
    ]);
    setActiveBackendSelection({ backendId, orgId });
  };
  select("1", "org");
  const start = getActiveBackend();
  // Each step differs from `start` in one thing: the backend, the organisation, then the revision,
  // where 1 stands against an absent one.
  for (const change of [
    () => select("2", "org"),
    () => select("1", null),
    () => select("1", "org", 1),
  ]) {
    change();
    expect(() => assertActiveEnvironment(start)).toThrow("CONVERSATION$START_ENVIRONMENT_CHANGED");
  }
  select("1", "org");
  expect(() => assertActiveEnvironment(start)).not.toThrow();
});
