import { createStore } from "zustand/vanilla";
import type { WebsocketConnectionState } from "#/types/websocket-connection-state.ts";
import { type Schedule, schedule } from "./schedule.ts";

const WS_CONNECT_TIMEOUT_MS = 10_000;
const RECONNECT_BASE_DELAY_MS = 1000;
const RECONNECT_MAX_DELAY_MS = 30_000;
/** Pages that lost their server together don't all come back at the same moment. */
const RECONNECT_JITTER = 0.3;

type QueryParams = Record<string, string | number>;

export type ReconnectingWebSocketOptions = {
  /** A function is asked anew for each attempt. */
  queryParams?: QueryParams | (() => QueryParams);
  /** Sent as the first frame. */
  sessionApiKey?: string | null;
  reconnect?: { enabled?: boolean; maxAttempts?: number };
  onOpen?: (event: Event) => void;
  onMessage?: (event: MessageEvent<unknown>) => void;
  /** The connection has ended, on whichever side. */
  onClose?: () => void;
  /** One failure may be reported twice: as an error, and as a close. */
  onError?: (event: Event) => void;
};

type ReconnectingWebSocketState = {
  socket: WebSocket | null;
  connectionState: WebsocketConnectionState;
  error: Error | null;
  isReconnecting: boolean;
  /** Since the last time it was open. */
  attemptCount: number;
};

/** The world around a connection; tests bring their own. */
export type SocketSurroundings = {
  open: (address: string) => WebSocket;
  schedule: Schedule;
  random: () => number;
};

const browser: SocketSurroundings = {
  open: (address) => new WebSocket(address),
  schedule,
  random: Math.random,
};

function addQuery(address: string, queryParams: ReconnectingWebSocketOptions["queryParams"]) {
  if (!queryParams) return address;
  const values = typeof queryParams === "function" ? queryParams() : queryParams;
  const texts = Object.entries(values).map(([name, value]) => [name, String(value)]);
  return `${address}?${new URLSearchParams(texts).toString()}`;
}

function sendAuthFrame(socket: WebSocket, sessionApiKey: string | null | undefined): void {
  if (!sessionApiKey) return;
  socket.send(JSON.stringify({ type: "auth", session_api_key: sessionApiKey }));
}

function toError({ code, reason }: CloseEvent): Error | null {
  if (code === 1000) return null;
  return new Error(
    `WebSocket closed with code ${code}: ${reason || "Connection closed unexpectedly"}`,
  );
}

/** Keeps one socket open on an address. A blank address opens nothing. */
export function createReconnectingWebSocket(
  address: string,
  options: ReconnectingWebSocketOptions = {},
  surroundings: Partial<SocketSurroundings> = {},
) {
  const state = createStore<ReconnectingWebSocketState>(() => ({
    socket: null,
    connectionState: "CONNECTING",
    error: null,
    isReconnecting: false,
    attemptCount: 0,
  }));
  const { open, schedule, random } = { ...browser, ...surroundings };
  let latest = options;
  let isStarted = false;
  /** The socket that has to be replaced when it closes. */
  let owned: WebSocket | null = null;
  /** Either the limit of the running attempt, or the start of the next. */
  let cancelTimer = () => {};

  function connect(): void {
    const socket = open(addQuery(address, latest.queryParams));
    const isCurrent = () => state.getState().socket === socket;
    owned = socket;
    cancelTimer = schedule(() => socket.close(), WS_CONNECT_TIMEOUT_MS);
    state.setState({ socket, connectionState: "CONNECTING" });

    socket.addEventListener("open", (event) => {
      if (!isCurrent()) return;
      cancelTimer();
      sendAuthFrame(socket, latest.sessionApiKey);
      state.setState({
        connectionState: "OPEN",
        error: null,
        isReconnecting: false,
        attemptCount: 0,
      });
      latest.onOpen?.(event);
    });
    socket.addEventListener("message", (event: MessageEvent<unknown>) => {
      if (isCurrent()) latest.onMessage?.(event);
    });
    socket.addEventListener("error", (event) => {
      if (owned !== socket) return;
      state.setState({ connectionState: "CLOSED" });
      latest.onError?.(event);
    });
    socket.addEventListener("close", (event) => {
      if (!isCurrent()) return;
      cancelTimer();
      const error = toError(event);
      state.setState(({ error: lastError }) => ({
        connectionState: "CLOSED",
        error: error ?? lastError,
      }));
      if (error && owned === socket) latest.onError?.(event);
      latest.onClose?.();
      if (isCurrent()) scheduleReconnect(socket);
    });
  }

  function scheduleReconnect(closed: WebSocket): void {
    const { enabled = false, maxAttempts = Infinity } = latest.reconnect ?? {};
    const { attemptCount } = state.getState();
    if (!enabled || owned !== closed || attemptCount >= maxAttempts) {
      state.setState({ isReconnecting: false });
      return;
    }
    state.setState({ isReconnecting: true, attemptCount: attemptCount + 1 });
    const delay = Math.min(RECONNECT_BASE_DELAY_MS * 2 ** attemptCount, RECONNECT_MAX_DELAY_MS);
    cancelTimer = schedule(connect, delay * (1 + random() * RECONNECT_JITTER));
  }

  /** Nothing that the socket still reports is heard. */
  function drop(): void {
    cancelTimer();
    owned = null;
    const { socket } = state.getState();
    if (!socket) return;
    state.setState({ socket: null });
    socket.close();
    latest.onClose?.();
  }

  function start(): void {
    if (!address.trim()) return;
    isStarted = true;
    connect();
  }

  function stop(): void {
    isStarted = false;
    drop();
    state.setState(state.getInitialState(), true);
  }

  /** Closes the socket, and stays closed until `reconnect`. */
  function disconnect(): void {
    cancelTimer();
    const { socket, connectionState } = state.getState();
    owned = null;
    state.setState({ isReconnecting: false });
    if (!socket || connectionState === "CLOSED") return;
    // The page may be frozen before the socket reports that it has closed.
    state.setState({ connectionState: "CLOSING" });
    socket.close();
  }

  function reconnect(): void {
    if (!isStarted) return;
    drop();
    state.setState({ isReconnecting: true, error: null, attemptCount: 0 });
    connect();
  }

  /** For when the server is known to be there again: the next attempt may be half a minute away. */
  function reconnectIfWaiting(): void {
    if (state.getState().isReconnecting) reconnect();
  }

  /** New options hold from the next thing that happens. */
  function update(newest: ReconnectingWebSocketOptions): void {
    latest = newest;
  }

  return { state, update, start, stop, disconnect, reconnect, reconnectIfWaiting };
}
