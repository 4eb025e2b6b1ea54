import { schedule } from "./schedule.ts";

/** Where there are no frames to wait for. */
const FALLBACK_MS = 16;

function onNextFrame(run: () => void): () => void {
  if (typeof requestAnimationFrame !== "function") return schedule(run, FALLBACK_MS);
  const frame = requestAnimationFrame(run);
  return () => cancelAnimationFrame(frame);
}

/** More can arrive than the screen can show: gathers it for the next time that it is drawn. */
export function createFrameBatcher<Item>(onFlush: (items: Item[]) => void) {
  let queue: Item[] = [];
  let cancel: (() => void) | null = null;

  function takeQueue(): Item[] {
    cancel?.();
    cancel = null;
    const items = queue;
    queue = [];
    return items;
  }
  function flush() {
    const items = takeQueue();
    if (items.length > 0) onFlush(items);
  }

  function enqueue(item: Item) {
    queue.push(item);
    cancel ??= onNextFrame(flush);
  }

  return { enqueue, flush, reset: () => void takeQueue() };
}
