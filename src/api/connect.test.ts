// @vitest-environment jsdom
import { expect, test } from "vitest";
import {
  getActiveBackend,
  setActiveBackendSelection,
  setRegisteredBackends,
} from "./backend-registry/active-backend-store.ts";
import type { Backend } from "./backend-registry/backend.ts";
import { connect } from "./connect.ts";

test("a connected service is called only while the backend is the one where the operation began", async () => {
  const one: Backend = { id: "1", name: "One", host: "http://one", apiKey: "", kind: "cloud" };
  setRegisteredBackends(() => [one, { ...one, id: "2" }]);
  setActiveBackendSelection({ backendId: "1", orgId: null });
  class Notes {
    static readonly kept: string[] = [];
    static async keep(text: string): Promise<number> {
      return this.kept.push(text);
    }
  }
  const notes = connect(getActiveBackend(), Notes);

  await expect(notes.keep("a")).resolves.toBe(1);
  setActiveBackendSelection({ backendId: "2", orgId: null });
  await expect(notes.keep("b")).rejects.toThrow("CONVERSATION$START_ENVIRONMENT_CHANGED");
  setActiveBackendSelection({ backendId: "1", orgId: null });
  await expect(notes.keep("c")).resolves.toBe(2);
  expect(Notes.kept).toEqual(["a", "c"]);
});
