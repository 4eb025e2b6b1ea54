import { useConversationWebSocket } from "#/contexts/conversation-websocket/conversation-websocket-context.ts";
import type { WebsocketConnectionState } from "#/types/websocket-connection-state.ts";

/** Of all streams of the open conversation together; closed outside of one. */
export const useConnectionState = (): WebsocketConnectionState =>
  useConversationWebSocket()?.connectionState ?? "CLOSED";

/** Of the conversation's own stream, without that of its planning conversation. */
export const useMainConnectionState = (): WebsocketConnectionState =>
  useConversationWebSocket()?.mainConnectionState ?? "CLOSED";

export const useHasConnectedOnce = (): boolean =>
  useConversationWebSocket()?.hasConnectedOnce ?? false;
