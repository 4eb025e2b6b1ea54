// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Backend } from "./backend.ts";

const ORIGIN = window.location.origin;
/**
 * Has to equal, field by field, what the page builds for its own agent server: the page's origin
 * as host, and the key that `beforeEach` writes into the global.
 */
const SERVED: Backend = {
  id: "default-local",
  name: "Local",
  host: ORIGIN,
  apiKey: "session key",
  kind: "local",
};
const CLOUD: Backend = { ...SERVED, id: "cloud", host: "https://cloud.example", kind: "cloud" };
const SECOND: Backend = { ...SERVED, id: "second", host: "http://10.0.0.2:8000", apiKey: "key" };

/** The modules read storage, address and globals once. */
async function loadPage(address = "/") {
  // Without this, a second import in one test would return the module already loaded, with the
  // list and choice it computed then, whatever has been stored since.
  vi.resetModules();
  // Comes before the import, because the store reads the link's parameters while its module is
  // evaluated.
  window.history.replaceState(null, "", address);
  return import("./active-backend-store.ts");
}

const store = (backends: unknown) =>
  localStorage.setItem("velquin-backends", JSON.stringify(backends));
const stored = (): unknown => JSON.parse(localStorage.getItem("velquin-backends") ?? "null");

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  globalThis.__AGENT_TAVREL_SESSION_API_KEY__ = "session key";
  // Set back by hand: `restoreAllMocks` undoes spies, not globals, and a leftover lock would
  // change the list that the next test starts with.
  globalThis.__AGENT_TAVREL_LOCK_TO_CLOUD__ = undefined;
  vi.spyOn(console, "warn").mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

test("a page starts with the agent server that serves it, and with the key that holds now", async () => {
  const renamed = { ...SERVED, name: "Mine", host: "http://127.0.0.1:3000", apiKey: "old" };
  const moved = { ...renamed, host: "http://10.0.0.1:3000" };
  const another = { ...renamed, host: "http://127.0.0.1:4000" };
  // Storage is not cleared between the rows, so the one with null, which stores nothing, has to be
  // first.
  for (const [before, after] of [
    [null, [SERVED]],
    [[], [SERVED]],
    [[SECOND], [SECOND]],
    [
      [SECOND, renamed],
      [SECOND, { ...renamed, apiKey: "session key" }],
    ],
    [[moved], [moved]],
    [[another], [another]],
  ]) {
    if (before) store(before);
    expect((await loadPage()).getRegisteredBackends()).toEqual(after);
    expect(stored()).toEqual(after);
  }
});

test("a page that a cloud binds to itself knows no other backend", async () => {
  store([SECOND]);
  globalThis.__AGENT_TAVREL_LOCK_TO_CLOUD__ = "https://cloud.example";
  // A lock to another host than the page's own makes no cookie backend, so the stored list stays
  // as it is.
  expect((await loadPage()).getRegisteredBackends()).toEqual([SECOND]);

  // Both slashes are cut before the hosts are compared, so the page counts as served by its cloud.
  // That cloud alone then replaces the stored list.
  globalThis.__AGENT_TAVREL_LOCK_TO_CLOUD__ = `${ORIGIN}//`;
  const page = await loadPage("/home?org=o1&tab=files");
  expect(stored()).toMatchObject([{ id: "locked-cloud", authMode: "cookie", host: ORIGIN }]);
  expect(page.getActiveBackend()).toMatchObject({ backend: { id: "locked-cloud" }, orgId: "o1" });
  expect(window.location.search).toBe("?tab=files");
});

test("the tab's choice comes from its link, then from itself, then from the last tab", async () => {
  store([SERVED, SECOND, CLOUD]);
  const activeAt = async (address?: string) => {
    const { backend, orgId } = (await loadPage(address)).getActiveBackend();
    return [backend.id, orgId];
  };
  expect(await activeAt()).toEqual(["default-local", null]);
  localStorage.setItem("velquin-active-backend", '{"backendId":"second","orgId":""}');
  expect(await activeAt("/?backend=gone&org=o1")).toEqual(["second", null]);
  expect(await activeAt("/launch?message=hi&backend=cloud&org=o1")).toEqual(["second", null]);
  expect(await activeAt("/?backend=cloud&org=o1")).toEqual(["cloud", "o1"]);
  // Plays another tab that chooses later. The link above was stored for this tab, and that counts
  // before what the last tab left in localStorage.
  localStorage.setItem("velquin-active-backend", '{"backendId":"second","orgId":null}');
  expect(await activeAt()).toEqual(["cloud", "o1"]);
});

test("without a choice an agent server that works comes first", async () => {
  const { computeSnapshot } = await loadPage();
  // The same instance that the store uses, since nothing resets the modules between the two
  // imports. Failures recorded here therefore reach `pickFallbackBackend`.
  const health = await import("./health-store.ts");
  for (let count = 0; count < 5; count++) health.recordBackendFailure("default-local", "down");
  const activeOf = (...backends: Backend[]) =>
    computeSnapshot(backends, { backendId: "gone", orgId: "o1" }).active;
  expect(activeOf(CLOUD, SERVED, SECOND)).toEqual({ backend: SECOND, orgId: null });
  // Five failures have disabled SERVED, yet it still goes before a cloud; only an agent server
  // that is not disabled displaces it.
  expect(activeOf(CLOUD, SERVED).backend).toBe(SERVED);
  expect(activeOf(CLOUD).backend).toBe(CLOUD);
  expect(activeOf().backend.name).toBe("No Backend Available");
});

test("damaged and outdated entries don't keep the page from starting, and are named", async () => {
  const outdated = { ...SECOND, authMode: null };
  // Four of the five fail the schema: `authMode` may be absent but not null, a revision can't be
  // negative, an id can't be empty, and null is no object.
  store([SERVED, outdated, { ...SECOND, connectionRevision: -1 }, { ...SECOND, id: "" }, null]);
  expect((await loadPage()).getRegisteredBackends()).toEqual([SERVED]);
  expect(console.warn).toHaveBeenCalledWith(expect.stringContaining("4 stored backends"));

  // The first text is no JSON, the second is JSON but no list. Either way SERVED is used without
  // being written, so the damaged text is still there afterwards.
  for (const text of ["[{", "{}"]) {
    localStorage.setItem("velquin-backends", text);
    sessionStorage.setItem("velquin-active-backend", text);
    localStorage.setItem("velquin-backend-health", text);
    expect((await loadPage()).getRegisteredBackends()).toEqual([SERVED]);
    expect(localStorage.getItem("velquin-backends")).toBe(text);
    expect(console.warn).toHaveBeenLastCalledWith(expect.stringContaining("damaged"));
  }
});

test("with a full storage the page goes on, and stores its changes once there is room", async () => {
  store([SERVED]);
  const page = await loadPage();
  // Tries 8,388,608 letters, then half as many, down to 1, and keeps each piece that fits. What is
  // left is too little for the longer list.
  for (let size = 2 ** 23; size >= 1; size /= 2) {
    try {
      localStorage.setItem(`filler ${size}`, "x".repeat(size));
    } catch {
      // Until not one letter more fits in.
    }
  }
  page.setRegisteredBackends((backends) => [...backends, SECOND]);
  expect(page.getRegisteredBackends()).toEqual([SERVED, SECOND]);
  expect([stored(), page.areBackendsStored()]).toEqual([[SERVED], false]);
  expect(console.warn).toHaveBeenCalledWith(
    expect.stringContaining('does not keep "velquin-backends"'),
    expect.anything(),
  );

  localStorage.clear();
  store([SERVED, { ...SECOND, id: "from another tab" }]);
  // Both changes are applied in order to the list as it is read again: SECOND, which could not be
  // stored before, then CLOUD. The other tab's backend survives because changes wait as functions,
  // not as a finished list.
  page.setRegisteredBackends((backends) => [...backends, CLOUD]);
  expect(stored()).toMatchObject(
    ["default-local", "from another tab", "second", "cloud"].map((id) => ({ id })),
  );
  expect(page.areBackendsStored()).toBe(true);
});
