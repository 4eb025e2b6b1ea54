import type { UserMessage } from "@velquin/agent-server-client";
import { createContext, use } from "react";
import type { WebsocketConnectionState } from "#/types/websocket-connection-state.ts";
import type { ConversationMode } from "#/utils/conversations/conversation-local-storage.ts";
import type { ConnectionRecoveryState } from "./use-connection-recovery.ts";

export type ConversationWebSocketValue = {
  /** Of both streams together when there is a planning conversation. */
  connectionState: WebsocketConnectionState;
  mainConnectionState: WebsocketConnectionState;
  /** How long the stream that the user works with has been away. */
  recoveryState: ConnectionRecoveryState;
  recoveryConversationId: string | null;
  /** It can be reached, but its agent server doesn't run any more. */
  hasServerEnded: boolean;
  isLoadingHistory: boolean;
  /** All that happened before this connection has arrived. */
  isHistoryReady: boolean;
  /** Since the conversation was opened. */
  hasConnectedOnce: boolean;
  /**
   * Without a mode it goes to the agent that the user works with. `queued`: not over the stream, but in
   * another way or later.
   */
  sendMessage: (message: UserMessage, mode?: ConversationMode) => Promise<{ queued: boolean }>;
  reconnect: () => void;
};

export const ConversationWebSocketContext = createContext<ConversationWebSocketValue | null>(null);

/** The open conversation's connection; null outside of a conversation, which reads as closed. */
export function useConversationWebSocket(): ConversationWebSocketValue | null {
  return use(ConversationWebSocketContext);
}
