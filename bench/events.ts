/**
 * What the event store costs in a long conversation: node --import tsx bench/events.ts
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { build } from "vite";
import type * as EventStore from "../src/stores/event-store.ts";
import type { ConversationEvent } from "../src/types/conversation-event.ts";
import { createEvent } from "./create-event.ts";
import { getMedian } from "./get-median.ts";

const EVENTS = 100_000;
const PIECES_PER_SECOND = 2000;
const FRAMES_PER_SECOND = 60;
const STREAMED_SECONDS = 10;

setFlagsFromString("--expose-gc");
const collectGarbage: () => void = runInNewContext("gc");

/** As the page gets it: Node 20 can't resolve the page's imports. */
async function loadStore() {
  const folder = await mkdtemp(join(tmpdir(), "bench-events-"));
  try {
    await build({
      configFile: false,
      logLevel: "error",
      publicDir: false,
      ssr: { noExternal: true },
      build: { ssr: "src/stores/event-store.ts", outDir: folder },
    });
    const file = pathToFileURL(join(folder, "event-store.js")).href;
    const module: typeof EventStore = await import(file);
    return module.useEventStore;
  } finally {
    await rm(folder, { recursive: true });
  }
}

const useEventStore = await loadStore();
const store = () => useEventStore.getState();
const formatBytes = (bytes: number) => `${Math.round(bytes)} bytes`;

/** What one event of each thousand cost, in microseconds. */
function receive(events: readonly ConversationEvent[]): number[] {
  store().clearEventsForConversation("bench");
  const costs: number[] = [];
  for (let start = 0; start < events.length; start += 1000) {
    const began = performance.now();
    for (const event of events.slice(start, start + 1000)) store().addEvent(event);
    costs.push(performance.now() - began);
  }
  return costs;
}

function measureEvents(name: string, events: readonly ConversationEvent[]): void {
  // The first run warms the code up, which would make the early thousands look dear.
  const runs = Array.from({ length: 6 }, () => receive(events)).slice(1);
  const second = getMedian(runs.map((costs) => costs[1] ?? NaN));
  const last = getMedian(runs.map((costs) => costs.at(-1) ?? NaN));
  console.log(
    `${name}: ${second.toFixed(2)} µs for an event of the second thousand, ` +
      `${last.toFixed(2)} µs for one of the last, ${(last / second).toFixed(2)} times as much`,
  );
}

/** With a reader that takes the whole list for each frame, as the screen may. */
function measureStreaming(): void {
  const unsubscribe = useEventStore.subscribe(({ uiEvents }) => void uiEvents.toArray());
  store().openStreamingSlot({ item_id: "answer", anchor_seq: EVENTS - 1 });
  const piece = { item_id: "answer", kind: "text", content: "word " } as const;
  const pieces = Array.from({ length: PIECES_PER_SECOND / FRAMES_PER_SECOND + 1 }, () => piece);
  const frames = Array.from({ length: STREAMED_SECONDS * FRAMES_PER_SECOND }, () => {
    const began = performance.now();
    store().appendStreamingDeltas(pieces);
    return performance.now() - began;
  });
  unsubscribe();
  console.log(
    `${PIECES_PER_SECOND} streamed pieces a second behind them: ${getMedian(frames).toFixed(2)} ms ` +
      `of a frame's ${(1000 / FRAMES_PER_SECOND).toFixed(1)}, at most ${Math.max(...frames).toFixed(2)}`,
  );
}

function measureMemory(): void {
  store().clearEventsForConversation(null);
  const getHeap = () => {
    collectGarbage();
    return process.memoryUsage().heapUsed;
  };
  const empty = getHeap();
  const events = Array.from({ length: EVENTS }, (_, index) => createEvent(index));
  const made = getHeap();
  events.forEach(store().addEvent);
  const stored = getHeap();
  console.log(
    `Memory: ${formatBytes((stored - made) / events.length)} of the store for each event, ` +
      `which itself takes ${formatBytes((made - empty) / events.length)}`,
  );
}

measureMemory();
const events = Array.from({ length: EVENTS }, (_, index) => createEvent(index));
measureEvents(`${EVENTS} events, one by one`, events);
measureStreaming();
// A page without a resume point has the newest events first and then gets all from the beginning.
measureEvents("The same behind their newest 50", [...events.slice(-50), ...events.slice(0, -50)]);
