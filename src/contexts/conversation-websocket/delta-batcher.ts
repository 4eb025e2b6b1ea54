import type { DeltaFrame } from "@velquin/agent-server-client";
import { schedule } from "./schedule.ts";

/** Where there are no frames to wait for. */
const DELTA_FLUSH_FALLBACK_MS = 16;

type ScheduleFrame = (run: () => void) => () => void;

const onNextFrame: ScheduleFrame = (run) => {
  if (typeof requestAnimationFrame !== "function") return schedule(run, DELTA_FLUSH_FALLBACK_MS);
  const frame = requestAnimationFrame(run);
  return () => cancelAnimationFrame(frame);
};

/** Text arrives in more pieces than the screen can show: gathers them for its next frame. */
export function createDeltaBatcher(
  onFlush: (deltas: DeltaFrame[]) => void,
  scheduleFlush: ScheduleFrame = onNextFrame,
) {
  let queue: DeltaFrame[] = [];
  let cancel: (() => void) | null = null;

  function takeQueue(): DeltaFrame[] {
    cancel?.();
    cancel = null;
    const deltas = queue;
    queue = [];
    return deltas;
  }
  function flush() {
    const deltas = takeQueue();
    if (deltas.length > 0) onFlush(deltas);
  }

  function enqueue(delta: DeltaFrame) {
    queue.push(delta);
    cancel ??= scheduleFlush(flush);
  }

  return { enqueue, flush, reset: () => void takeQueue() };
}
