// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from "vitest";
import {
  getActiveBackend,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import {
  ENVIRONMENT_SWITCH_DURATION_MS,
  ENVIRONMENT_SWITCH_FADE_MS,
  getEnvironmentSwitchSnapshot,
} from "#/stores/environment-switch-store.ts";
import { useEnvironmentSwitch } from "./use-environment-switch.ts";

/**
 * Name and host follow from the id, so the assertions need to compare nothing but ids.
 */
const describe = (id: string): Backend => ({
  id,
  name: id,
  host: `http://${id}`,
  apiKey: "key",
  kind: "local",
});

test("goes where the user has chosen last, while the overlay says so", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  setRegisteredBackends(() => ["a", "b", "c"].map(describe));
  const { result } = renderTestHook(useEnvironmentSwitch);
  const choose = (backendId: string) => result.current({ backendId, orgId: null }, backendId);

  // Not awaited, because the promise settles only when the fake clock is moved on.
  void choose("b");
  await vi.advanceTimersByTimeAsync(ENVIRONMENT_SWITCH_FADE_MS - 1);
  expect(getActiveBackend().backend.id).toBe("a");
  // Comes one millisecond before "b" would become active. The timer of "b" still runs out during
  // the next advance, but finds a newer snapshot and gives up, so "a" stays active until the fade
  // of "c" has passed in full.
  void choose("c");
  await vi.advanceTimersByTimeAsync(ENVIRONMENT_SWITCH_FADE_MS - 1);
  expect(getActiveBackend().backend.id).toBe("a");
  await vi.advanceTimersByTimeAsync(1);
  expect(getActiveBackend().backend.id).toBe("c");

  // The fade has already passed since "c" was chosen, so this ends one millisecond before the
  // whole duration, counted from the second choice and not the first.
  await vi.advanceTimersByTimeAsync(
    ENVIRONMENT_SWITCH_DURATION_MS - ENVIRONMENT_SWITCH_FADE_MS - 1,
  );
  expect(getEnvironmentSwitchSnapshot()).toEqual({ visible: true, target: "c" });
  expect(document.body.dataset.environmentSwitching).toBe("true");
  // The last millisecond takes away the overlay and the mark on the body together.
  await vi.advanceTimersByTimeAsync(1);
  expect(getEnvironmentSwitchSnapshot().visible).toBe(false);
  expect(document.body.dataset.environmentSwitching).toBeUndefined();
});
