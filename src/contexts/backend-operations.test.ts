// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { beforeEach, expect, test, vi } from "vitest";
import { installTestDravBridge } from "#/api/drav/install-test-drav-bridge.ts";
import { QUERY_KEYS } from "#/hooks/query-keys.ts";

const LOCAL = { name: "A", host: "http://127.0.0.1:9000", apiKey: "key", kind: "local" } as const;
const CLOUD = { name: "Cloud", host: "https://cloud.example", apiKey: "k", kind: "cloud" } as const;

/** A tab of its own: the modules read the browser's storage once, when the page loads. */
async function openTab() {
  // The imports below have to come after this call: they then yield new module instances with a
  // state of their own, while `localStorage` stays shared between the tabs opened in one test.
  vi.resetModules();
  // Every tab has its own, and a new one starts with it empty.
  sessionStorage.clear();
  const store = await import("#/api/backend-registry/active-backend-store.ts");
  const health = await import("#/api/backend-registry/health-store.ts");
  const { createBackendOperations } = await import("./backend-operations.ts");
  const queryClient = new QueryClient();
  const forgotten: string[] = [];
  const operations = createBackendOperations(queryClient, {
    setTelemetryCloudContext: () => forgotten.push("context"),
    setTelemetryIdentity: () => forgotten.push("identity"),
  });

  /** What a change has set off: what analytics forgot, and whether the page asks its server anew. */
  function effectsOf(change: () => void) {
    // Emptied in place, because the telemetry callbacks push into this very array; it may still
    // hold entries from the setup or an earlier change.
    forgotten.length = 0;
    // Writing data also clears the invalidated mark of an earlier change, so a mark found
    // afterwards stems from this one.
    queryClient.setQueryData(QUERY_KEYS.WEB_CLIENT_CONFIG, {});
    change();
    const isRefreshed = queryClient.getQueryState(QUERY_KEYS.WEB_CLIENT_CONFIG)?.isInvalidated;
    return [...forgotten, ...(isRefreshed ? ["refresh"] : [])];
  }
  const names = () => store.getRegisteredBackends().map(({ name }) => name);
  const activeName = () => store.getActiveBackend().backend.name;
  return { ...operations, ...store, ...health, queryClient, effectsOf, names, activeName };
}

beforeEach(() => {
  localStorage.clear();
  globalThis.__AGENT_TAVREL_SESSION_API_KEY__ = "session key";
});

test("what one tab adds, changes or removes outlives the changes of another", async () => {
  const one = await openTab();
  const other = await openTab();
  const added = one.addBackend(LOCAL);
  other.addBackend({ ...LOCAL, name: "B" });
  one.updateBackend(added.id, { name: "A, renamed" });
  other.updateBackend("default-local", { name: "Mine" });
  one.addBackend({ ...LOCAL, name: "C" });
  other.removeBackend(added.id);

  // Had a tab written back just the list it knew, B or the new name would be missing. `Mine` keeps
  // the first place, as a rename does not move a backend.
  expect(other.names()).toEqual(["Mine", "B", "C"]);
  expect((await openTab()).names()).toEqual(["Mine", "B", "C"]);
  // The list is shared but the choice is not: each tab stays with the backend that it added last.
  expect([one.activeName(), other.activeName()]).toEqual(["C", "B"]);
});

test("a tab notices what another did to the backend that it works with", async () => {
  const one = await openTab();
  const { id } = one.addBackend(LOCAL);
  const other = await openTab();
  other.setActive(id);
  one.updateBackend(id, { host: "http://127.0.0.1:9001" });
  // The change concerns another backend, yet its write brings in the new address of the one in
  // use. That one is local, so a refresh is expected and analytics has nothing to forget.
  expect(other.effectsOf(() => other.updateBackend("default-local", { name: "Mine" }))).toEqual([
    "refresh",
  ]);
  expect(other.getActiveBackend().backend.host).toBe("http://127.0.0.1:9001");
});

test("a new address or key makes a new connection, a new name does not", async () => {
  const tab = await openTab();
  const { id } = tab.addBackend(LOCAL);
  // The key is the same as before and the revision in the patch is to be ignored, so this counts
  // as a mere rename.
  const rename = () => tab.updateBackend(id, { name: "B", apiKey: "key", connectionRevision: 7 });
  const change = () => tab.updateBackend(id, { apiKey: "new key" });
  // Puts a failure on record, which the rename has to keep and the new key has to clear.
  tab.recordBackendFailure(id, new Error("down"));
  // One key names the changed backend and the other does not; just the first may lose its data.
  const keys = [
    ["settings", "personal", id, null],
    ["settings", "personal", "default-local", null],
  ];
  for (const key of keys) tab.queryClient.setQueryData(key, {});
  const cached = () => keys.map((key) => tab.queryClient.getQueryData(key) !== undefined);

  expect(tab.effectsOf(rename)).toEqual([]);
  expect(tab.getActiveBackend().backend.connectionRevision).toBeUndefined();
  expect(tab.getBackendHealthEntry(id)).not.toBeNull();
  expect(cached()).toEqual([true, true]);

  expect(tab.effectsOf(change)).toEqual(["refresh"]);
  // A missing revision counts as 0, so the first new key makes it 1.
  expect(tab.getActiveBackend().backend.connectionRevision).toBe(1);
  expect(tab.getBackendHealthEntry(id)).toBeNull();
  expect(cached()).toEqual([false, true]);
});

test("analytics forgets a cloud's user as soon as the tab leaves it", async () => {
  const tab = await openTab();
  const cloud = tab.addBackend(CLOUD);
  const second = tab.addBackend({ ...CLOUD, name: "Second" });
  const other = tab.addBackend(LOCAL);
  // The steps build on one another, so their order matters. The tab starts on `other`, the backend
  // added last. Moving to a different cloud forgets context and identity; another organization of
  // the same cloud, or leaving for a local backend, forgets the context alone.
  const steps: [change: () => void, effects: string[]][] = [
    [() => tab.setActive("default-local"), ["refresh"]],
    [() => tab.setActive(cloud.id), ["context", "identity", "refresh"]],
    [() => tab.setActive(cloud.id), []],
    [() => tab.setActive(cloud.id, "org"), ["context", "refresh"]],
    [() => tab.updateBackend(second.id, { apiKey: "new" }), []],
    [() => tab.updateBackend(cloud.id, { apiKey: "new" }), ["context", "identity", "refresh"]],
    [() => tab.removeBackend(other.id), ["refresh"]],
    [() => tab.setActive(second.id), ["context", "identity", "refresh"]],
    [() => tab.setActive("default-local"), ["context", "refresh"]],
    [() => tab.setActive(second.id), ["context", "identity", "refresh"]],
    [() => tab.removeBackend(second.id), ["context", "identity", "refresh"]],
  ];
  for (const [index, [change, effects]] of steps.entries()) {
    // The index stands on both sides so that a failure tells which step it was.
    expect([index, ...tab.effectsOf(change)]).toEqual([index, ...effects]);
  }
  // The last step removed the backend in use, and the tab fell back to the default one.
  expect(tab.activeName()).toBe("Local");
});

test("removing a managed agent closes its tunnel, and stands even if that fails", async () => {
  const closed: string[] = [];
  installTestDravBridge({
    async closeTunnel(sessionId) {
      closed.push(sessionId);
      // Rejects after the call is recorded. If `removeBackend` let this through, Vitest would
      // report an unhandled rejection.
      throw new Error("no tunnel");
    },
  });
  const tab = await openTab();
  tab.removeBackend(tab.addBackend({ ...LOCAL, dravSessionId: "session" }).id);
  expect([closed, tab.names()]).toEqual([["session"], ["Local"]]);
});
