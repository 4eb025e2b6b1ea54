import { useLayoutEffect, useMemo } from "react";
import { useStore } from "zustand";
import {
  createReconnectingWebSocket,
  type ReconnectingWebSocketOptions,
  type SocketSurroundings,
} from "./reconnecting-websocket.ts";

type Options = ReconnectingWebSocketOptions & {
  /** Another one asks for a new socket on the same address. */
  connectionKey?: string;
};

/** Keeps a socket open for as long as the screen is there. New options don't disturb it. */
export function useReconnectingWebSocket(
  address: string | null,
  options: Options,
  surroundings?: Partial<SocketSurroundings>,
) {
  const { connectionKey } = options;
  const connection = useMemo(
    () => ({ connectionKey, ...createReconnectingWebSocket(address ?? "", {}, surroundings) }),
    [address, connectionKey, surroundings],
  );
  useLayoutEffect(() => connection.update(options));
  // Before anything else happens: what an old socket still brings must not meet a new screen.
  useLayoutEffect(() => {
    connection.start();
    return connection.stop;
  }, [connection]);
  const state = useStore(connection.state);
  const { disconnect, reconnect, reconnectIfWaiting } = connection;
  return { ...state, disconnect, reconnect, reconnectIfWaiting };
}
