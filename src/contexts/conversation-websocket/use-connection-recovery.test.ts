// @vitest-environment jsdom
import { act, cleanup, renderHook } from "@testing-library/react";
import { expect, onTestFinished, test } from "vitest";
import type { Schedule } from "./schedule.ts";
import { useConnectionRecovery } from "./use-connection-recovery.ts";

test("speaks of an outage only when it lasts, and forgets it when it ends", () => {
  onTestFinished(cleanup);
  let now = 0;
  let timers: { at: number; run: () => void }[] = [];
  const schedule: Schedule = (run, delayMs) => {
    const timer = { at: now + delayMs, run };
    timers.push(timer);
    return () => {
      timers = timers.filter((other) => other !== timer);
    };
  };
  const { result, rerender } = renderHook(
    ({ address }) => useConnectionRecovery(address, schedule),
    {
      initialProps: { address: "ws://server/a" },
    },
  );
  const report = () => act(() => result.current.report());
  const waitUntil = (time: number) => {
    now = time;
    // Timers that have run stay in the list, so at 60,000 the first one runs again before the
    // second, and the state that is set last wins.
    act(() => timers.forEach(({ at, run }) => at <= now && run()));
    return result.current.state;
  };

  report();
  expect(waitUntil(29_999)).toBe("idle");
  // The next failure of the same outage begins nothing anew.
  report();
  // The outage began at 0, and the report at 29,999 moves nothing: the 30 seconds are still
  // measured from the first.
  expect(waitUntil(30_000)).toBe("reconnecting");
  expect(waitUntil(60_000)).toBe("retryable");
  // The hook keeps its cancel functions even after the timers have run, so this report is ignored
  // until `cancel` empties the list.
  report();
  expect(result.current.state).toBe("retryable");
  act(() => result.current.cancel());
  expect(result.current.state).toBe("idle");

  report();
  // The new address cancels the timers due at 90,000 and 120,000, so neither has fired by 200,000.
  rerender({ address: "ws://server/b" });
  expect(waitUntil(200_000)).toBe("idle");
});
