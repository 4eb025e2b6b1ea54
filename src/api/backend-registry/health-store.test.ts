// @vitest-environment jsdom
import { expect, test, vi } from "vitest";

const KEY = "velquin-backend-health";
const loadPage = async () => {
  vi.resetModules();
  return import("./health-store.ts");
};

test("a backend that fails five times in a row is left alone until it answers", async () => {
  let health = await loadPage();
  const changes = vi.fn<() => void>();
  health.subscribeBackendHealth(changes);
  // Backend "a" has no entry yet, so this returns early and tells no listener: the count below is
  // 6, not 7.
  health.recordBackendSuccess("a");
  // The sixth failure leaves the counter at 5, the highest value that the schema accepts when the
  // entry is read again.
  for (let count = 1; count <= 6; count++) {
    health.recordBackendFailure("a", new Error(`${count}`.repeat(600)));
    expect(health.getBackendHealthEntry("a")).toMatchObject({
      consecutiveFailures: Math.min(count, 5),
      disabled: count >= 5,
      lastError: `${`${count}`.repeat(500)}…`,
    });
  }
  expect(changes).toHaveBeenCalledTimes(6);

  // A fresh module has only localStorage to go by, so this shows that the disabled state outlives
  // a reload.
  health = await loadPage();
  expect(health.getBackendHealthEntry("a")?.disabled).toBe(true);
  health.recordBackendSuccess("a");
  expect(health.getHealthSnapshot().size).toBe(0);
  expect(localStorage.getItem(KEY)).toBeNull();
});

test("what was stored in another form is left out", async () => {
  const entry = { consecutiveFailures: 2, lastError: null, lastFailureAt: 1, disabled: true };
  // Only "a" is kept: 6 is above the limit of 5, "yes" is no boolean, and an empty id is filtered
  // out.
  const stored = {
    a: entry,
    b: { ...entry, consecutiveFailures: 6 },
    c: { ...entry, disabled: "yes" },
    "": entry,
  };
  localStorage.setItem(KEY, JSON.stringify(stored));
  const health = await loadPage();
  expect([...health.getHealthSnapshot()]).toEqual([["a", entry]]);
  // Three failures alone would not disable a backend, but a flag that was already set carries over
  // until a success removes the entry.
  health.recordBackendFailure("a", null);
  expect(health.getBackendHealthEntry("a")).toMatchObject({
    consecutiveFailures: 3,
    disabled: true,
    lastError: "Unknown error",
  });
});
