// @vitest-environment jsdom
import { expect, test } from "vitest";
import {
  getActiveBackend,
  setActiveBackendSelection,
  setRegisteredBackends,
} from "./backend-registry/active-backend-store.ts";
import type { Backend } from "./backend-registry/backend.ts";
import { connect, defineService } from "./connect.ts";

// Being connected binds the calls to backend 1 without closing them for good: they fail while 2 is
// active and work again once 1 is back.
test("a connected service is called only while the backend is the one where the operation began", async () => {
  const one: Backend = { id: "1", name: "One", host: "http://one", apiKey: "", kind: "cloud" };
  setRegisteredBackends(() => [one, { ...one, id: "2" }]);
  setActiveBackendSelection({ backendId: "1", orgId: null });
  class Notes {
    static readonly kept: string[] = [];
    static async keep(text: string): Promise<number> {
      // This needs the class as `this`, so the test also fails if a connected method is called
      // without its service.
      return this.kept.push(text);
    }
  }
  const notes = connect(getActiveBackend(), Notes);

  await expect(notes.keep("a")).resolves.toBe(1);
  setActiveBackendSelection({ backendId: "2", orgId: null });
  await expect(notes.keep("b")).rejects.toThrow("CONVERSATION$START_ENVIRONMENT_CHANGED");
  setActiveBackendSelection({ backendId: "1", orgId: null });
  // The count is 2, not 3, because the refused call never reached the method and "b" was not kept.
  await expect(notes.keep("c")).resolves.toBe(2);
  expect(Notes.kept).toEqual(["a", "c"]);
});

test("a defined service is handed its backend, and a call that has begun ends there", async () => {
  const one: Backend = { id: "1", name: "One", host: "http://one", apiKey: "", kind: "local" };
  setRegisteredBackends(() => [one, { ...one, id: "2", kind: "cloud" }]);
  setActiveBackendSelection({ backendId: "1", orgId: null });
  const kept: string[] = [];
  const Notes = defineService(({ backend }) => ({
    async keep(...texts: string[]): Promise<void> {
      for (const text of texts) {
        kept.push(`${text} in ${backend.id}`);
        // The pause lets the other call go on between two texts and leaves time for the switch of
        // backend.
        await Promise.resolve();
      }
    },
  }));
  // One that passes for a promise would never get here.
  const notes = await Promise.resolve(connect(getActiveBackend(), Notes));

  // Both calls run up to their first pause at once, keeping "a" and "c". The switch comes before
  // "b" and "d", which still go to backend 1 because each call holds the service it opened.
  const begun = [notes.keep("a", "b"), Notes.keep("c", "d")];
  setActiveBackendSelection({ backendId: "2", orgId: null });
  await Promise.all(begun);
  await expect(notes.keep("e")).rejects.toThrow("CONVERSATION$START_ENVIRONMENT_CHANGED");
  // Called by itself, the service asks for the active backend anew, hence 2. The connected one
  // stayed with 1 and was refused.
  await Notes.keep("f");
  expect(kept).toEqual(["a in 1", "c in 1", "b in 1", "d in 1", "f in 2"]);
});
