// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { hasHungAtStart, reportHungStart, watchExtensionStart } from "./extension-starts.ts";

const active: ActiveBackend = {
  backend: { id: "b", name: "", host: "", apiKey: "", kind: "local" },
  orgId: null,
};
const app = { name: "demo", installed_at: "today" };

// The fake clock also drives Date.now, so a sign grows older only as the test advances time.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  localStorage.clear();
});

/** Asks in the window that is opened next. */
async function isLeftOut(installed = app): Promise<boolean> {
  // Asked before time moves: the check may poll every 500 ms until the sign is 5000 ms old, and
  // awaiting it first would never end.
  const answer = hasHungAtStart(active, installed);
  await vi.advanceTimersByTimeAsync(10_000);
  return answer;
}

test("an app that has hung its window is left out until there is another version", async () => {
  const end = watchExtensionStart(active, app);
  end();
  // What it has set going takes its time.
  await vi.advanceTimersByTimeAsync(300);
  // A hung page runs neither the renewal nor the delayed removal. The sign of 0 ms stays behind,
  // and counts as hung once it is 5000 ms old.
  vi.clearAllTimers();
  expect(await isLeftOut()).toBe(true);
  expect([reportHungStart(active, app), reportHungStart(active, app)]).toEqual([true, false]);
  expect(await isLeftOut()).toBe(true);
  expect(await isLeftOut({ ...app, installed_at: "tomorrow" })).toBe(false);
});

test.each<[string, (end: () => void) => void]>([
  ["has ended", (end) => end()],
  ["goes on in another window", () => {}],
  ["ended with the window, which was well", () => window.dispatchEvent(new Event("pagehide"))],
])("a start that %s says nothing against the app", async (_, happen) => {
  const end = watchExtensionStart(active, app);
  happen(end);
  expect(await isLeftOut()).toBe(false);
  // Ends a watch that still goes on, so that its listener doesn't outlive the case.
  window.dispatchEvent(new Event("pagehide"));
});
