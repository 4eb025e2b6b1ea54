// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { refreshWhileUsed } from "./refresh-while-used.ts";

// Runs after a failure too, so that faked time doesn't outlast the test.
afterEach(() => void vi.useRealTimers());

test("refreshes while the page is in use, and at once when the user comes back", () => {
  vi.useFakeTimers();
  const MINUTE = 60_000;
  const refresh = vi.fn<() => void>();
  const stop = refreshWhileUsed(refresh);
  const countAfter = (minutes: number) => {
    refresh.mockClear();
    vi.advanceTimersByTime(minutes * MINUTE);
    return refresh.mock.calls.length;
  };
  // The tenth minute still counts: a pause begins when more than ten minutes have passed, not at
  // exactly ten. Minutes 11 to 15 then bring nothing.
  expect(countAfter(10)).toBe(10);
  expect(countAfter(5)).toBe(0);
  window.dispatchEvent(new KeyboardEvent("keydown"));
  // The first key has ended the pause, so this one refreshes nothing more.
  window.dispatchEvent(new KeyboardEvent("keydown"));
  expect(refresh).toHaveBeenCalledTimes(1);
  expect(countAfter(1)).toBe(1);

  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  expect(countAfter(20)).toBe(0);
  // Has to come before the event, whose listener does nothing while the page is hidden.
  hidden.mockRestore();
  document.dispatchEvent(new Event("visibilitychange"));
  expect(refresh).toHaveBeenCalledTimes(1);

  stop();
  window.dispatchEvent(new KeyboardEvent("keydown"));
  expect(countAfter(5)).toBe(0);
});
