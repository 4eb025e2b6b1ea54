import type { StreamFrame } from "@velquin/agent-server-client";
import type { WebSocket } from "ws";
import type { EventFeed } from "./event-feed.ts";

/** Stored events wait in the log, not in memory, while so many bytes are on their way to a client. */
const MAX_UNSENT_BYTES = 1_000_000;
/** What is not stored can't wait. A client this far behind starts again from the log. */
const MAX_LAG_BYTES = 16_000_000;

const GOING_AWAY = 1001;

/** Sends all events after `afterSeq`, then the state, then whatever happens. */
export function streamEvents(
  socket: WebSocket,
  feed: EventFeed,
  { afterSeq, currentState }: { afterSeq: number; currentState: () => StreamFrame },
): void {
  const { events } = feed;
  const lastSeq = events.length - 1;
  let next = Math.min(afterSeq, lastSeq) + 1;
  let isLive = false;

  const send = (frame: StreamFrame) => socket.send(JSON.stringify(frame), wake);
  const goLive = () => {
    isLive = true;
    send(currentState());
    feed.unfinishedItems().forEach(send);
  };
  function wake(): void {
    while (socket.readyState === socket.OPEN && socket.bufferedAmount < MAX_UNSENT_BYTES) {
      const event = events[next];
      if (!isLive && next > lastSeq) goLive();
      else if (event) send({ type: "durable", seq: next++, event });
      else return;
    }
  }

  // A client that left while the history was read would never be forgotten.
  if (socket.readyState !== socket.OPEN) return;
  const isReplay = next <= lastSeq;
  send({
    type: "sync",
    from_seq: isReplay ? next : null,
    through_seq: isReplay ? lastSeq : null,
  });
  const stopWatching = feed.watch({
    wake,
    show(frame) {
      if (!isLive) return;
      if (socket.bufferedAmount > MAX_LAG_BYTES) socket.terminate();
      else send(frame);
    },
    leave: () => socket.close(GOING_AWAY, "The conversation was closed."),
  });
  socket.once("close", stopWatching);
  wake();
}
