/*
 * Joins a conversation's event stream to a reconnecting socket and watches over the connection.
 * What the socket receives goes to the stream, and the stream's `resume` supplies the query for
 * the next attempt. While the socket is open, a repeating check looks for a connection that has
 * died silently; while it is reconnecting, a watcher asks after the server and can cut the wait
 * short. The outage messages and both watches run on one scheduler, so a caller that brings its
 * own controls them together.
 */
import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useState } from "react";
import { useStore } from "zustand";
import { createEventStream, type EventStreamHandlers } from "./event-stream.ts";
import type { SocketSurroundings } from "./reconnecting-websocket.ts";
import { schedule } from "./schedule.ts";
import { createStallDetector } from "./stall-detector.ts";
import { useConnectionRecovery } from "./use-connection-recovery.ts";
import { useReconnectingWebSocket } from "./use-reconnecting-websocket.ts";
import { type ServerPresence, watchServer } from "./watch-server.ts";

/**
 * With a fresh detector, a last seq of 7 and a server count of 10, the check at 20 s notes the 7,
 * the one at 40 s learns that 9 is promised, and the one at 60 s reconnects.
 */
const STALL_CHECK_MS = 20_000;

type Options = EventStreamHandlers & {
  conversationId: string;
  scope: string;
  isFromPlanningAgent?: boolean;
  /** Null for as long as the conversation can't be reached. */
  address: string | null;
  sessionApiKey: string | null;
  connectionKey?: string;
  getEventCount: () => Promise<number>;
  surroundings?: Partial<SocketSurroundings>;
};

/** Follows one conversation: its events go to the store, what is returned tells of the connection. */
export function useEventStream(options: Options) {
  const { conversationId, scope, isFromPlanningAgent } = options;
  const stream = useMemo(
    () => createEventStream({ conversationId, scope, isFromPlanningAgent }),
    [conversationId, scope, isFromPlanningAgent],
  );
  // Has no dependency list, so the stream gets the newest handlers after each render without being
  // created again.
  useLayoutEffect(() => stream.update(options));

  const { address, sessionApiKey, connectionKey } = options;
  const runLater = options.surroundings?.schedule ?? schedule;
  const recovery = useConnectionRecovery(address, runLater);
  const connection = useReconnectingWebSocket(
    address,
    {
      queryParams: stream.resume,
      sessionApiKey,
      connectionKey,
      reconnect: { enabled: true },
      onOpen() {
        recovery.cancel();
        stream.connected();
      },
      onMessage: ({ data }) => stream.receive(data),
      onClose: stream.disconnected,
      onError: recovery.report,
    },
    options.surroundings,
  );

  const { isReady, hasBeenReady, hasOpened } = useStore(stream.state);
  // A stopped socket goes back to CONNECTING, which would look like a first attempt; CLOSED tells
  // that there was a connection before.
  const hasLostAddress = !address && hasOpened;
  const connectionState = hasLostAddress ? "CLOSED" : connection.connectionState;

  const isOpen = connectionState === "OPEN";
  // Outlives a reconnect, because its growing patience is what spaces out reconnects that bring
  // nothing.
  const isStalled = useMemo(() => createStallDetector(stream), [stream]);
  const reconnectIfStalled = useEffectEvent(async () => {
    // Whoever doesn't answer the question is not there: the socket will notice.
    if (await isStalled(options.getEventCount).catch(() => false)) connection.reconnect();
  });
  useEffect(() => {
    if (!isOpen) return;
    let cancelCheck = () => {};
    const checkLater = () => {
      cancelCheck = runLater(() => {
        // Set before the question is asked, so that a slow or failing answer doesn't hold up the
        // next check.
        checkLater();
        void reconnectIfStalled();
      }, STALL_CHECK_MS);
    };
    checkLater();
    return () => cancelCheck();
  }, [isOpen, runLater]);

  const { isReconnecting } = connection;
  const [presence, setPresence] = useState<ServerPresence>("there");
  const askServer = useEffectEvent(options.getEventCount);
  const followPresence = useEffectEvent((newest: ServerPresence) => {
    setPresence(newest);
    // The next attempt may be far away.
    if (newest === "there") connection.reconnectIfWaiting();
  });
  useEffect(() => {
    if (!isReconnecting) return;
    const stopWatching = watchServer(
      () => askServer(),
      runLater,
      (newest) => followPresence(newest),
    );
    return () => {
      stopWatching();
      // Otherwise a server once seen as ended would still count as ended after the connection is
      // back.
      setPresence("there");
    };
  }, [isReconnecting, runLater]);

  return {
    address,
    stream,
    recovery,
    connectionState,
    isReconnecting,
    hasServerEnded: presence === "ended",
    socket: connection.socket,
    isReady: isReady && isOpen,
    hasOpened,
    /** Nobody waits for a server that is away. */
    isLoadingFirstReplay: Boolean(address) && !hasBeenReady && connection.attemptCount === 0,
    disconnect: connection.disconnect,
    reconnect: connection.reconnect,
    reconnectIfWaiting: connection.reconnectIfWaiting,
  };
}
