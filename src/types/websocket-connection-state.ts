/**
 * The browser's four WebSocket ready states, as names instead of the numbers 0 to 3.
 */
export type WebsocketConnectionState = "CONNECTING" | "OPEN" | "CLOSING" | "CLOSED";
