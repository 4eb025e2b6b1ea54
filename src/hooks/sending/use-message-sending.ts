import { ConversationClient, type UserMessage } from "@velquin/agent-server-client";
import { useEffect, useLayoutEffect, useState } from "react";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { isSameConversation } from "#/stores/conversation-aliases.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import type { WebsocketConnectionState } from "#/types/websocket-connection-state.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { concatenateTextParts } from "#/utils/conversations/concatenate-text-parts.ts";
import type { ConversationMode } from "#/utils/conversations/conversation-local-storage.ts";

/** A conversation that messages go to, as far as it is known yet. */
export type SendTarget = {
  conversationId: string | null;
  conversationUrl: string | null;
  sessionApiKey: string | null;
  socket: WebSocket | null;
  connectionState: WebsocketConnectionState;
  /** Since the socket opened. */
  hasReceivedFrame: () => boolean;
};

/** The planning conversation belongs to the main one, which shows the messages of both. */
export type SendTargets = { main: SendTarget; planning: SendTarget };

type QueuedOutgoingMessage = {
  message: UserMessage;
  /** The page showed it as being sent. */
  hadBubble: boolean;
};

/** No longer so once the user has taken the message back, or was told that it failed. */
function hasSendingBubble(conversationId: string | null, message: UserMessage): boolean {
  const text = concatenateTextParts(message.content).trim();
  return usePendingMessageStore
    .getState()
    .pendingMessages.some(
      ({ status, content, ...pending }) =>
        status === "sending" &&
        content.trim() === text &&
        isSameConversation(conversationId ?? "", pending.conversationId),
    );
}

const isOpen = (socket: WebSocket | null): socket is WebSocket =>
  socket?.readyState === WebSocket.OPEN;

/** It is being woken, and its socket opens as soon as it can hear. */
function isAsleep({ conversationUrl, socket }: SendTarget): boolean {
  const { kind, dravSessionId } = getActiveBackend().backend;
  return kind === "cloud" ? !conversationUrl : Boolean(dravSessionId) && !isOpen(socket);
}

const sendFrame = (socket: WebSocket, { role, content }: UserMessage) =>
  socket.send(JSON.stringify({ role, content, run: true }));

/** Brings messages to the agent over the socket, over REST, or as soon as there is a way. */
export function createMessageSender(initialTargets: SendTargets) {
  let targets = initialTargets;
  /** What is said to an agent that sleeps, by conversation. */
  const queue = new Map<string, QueuedOutgoingMessage[]>();
  let shownFailure: string | null = null;

  function enqueue(conversationId: string, message: UserMessage): void {
    const queued = queue.get(conversationId) ?? [];
    const text = JSON.stringify(message);
    if (queued.some((other) => JSON.stringify(other.message) === text)) return;
    const hadBubble = hasSendingBubble(targets.main.conversationId, message);
    queue.set(conversationId, [...queued, { message, hadBubble }]);
  }

  async function deliver(
    message: UserMessage,
    mode: ConversationMode,
  ): Promise<{ queued: boolean }> {
    const isPlanning = mode === "plan";
    const target = isPlanning ? targets.planning : targets.main;
    const { conversationId, conversationUrl, sessionApiKey, socket } = target;
    // A socket on which nothing has come yet may lead nowhere.
    if (isOpen(socket) && (isPlanning || target.hasReceivedFrame())) {
      sendFrame(socket, message);
      return { queued: false };
    }
    if (!conversationId) {
      throw new Error(
        isPlanning ? "Planning conversation is not ready yet" : "No conversation ID available",
      );
    }
    if (isAsleep(target)) {
      enqueue(conversationId, message);
      return { queued: true };
    }
    const { role, content } = message;
    const client = new ConversationClient(
      getAgentServerClientOptions({ conversationUrl, sessionApiKey }),
    );
    await client.sendEvent(conversationId, { role, content }, { run: true });
    return { queued: true };
  }

  /** Failures are shown in the conversation until a message gets through, and passed on. */
  async function sendMessage(
    message: UserMessage,
    mode = useConversationStore.getState().conversationMode,
  ): Promise<{ queued: boolean }> {
    try {
      const result = await deliver(message, mode);
      const { errorMessage, removeErrorMessage } = useErrorMessageStore.getState();
      if (errorMessage !== null && errorMessage === shownFailure) removeErrorMessage();
      return result;
    } catch (error) {
      shownFailure = getRequestErrorMessage(error, "Failed to queue message for delivery");
      useErrorMessageStore.getState().setErrorMessage(shownFailure);
      throw error;
    }
  }

  function drainQueuedMessages({ conversationId, socket }: SendTarget): void {
    if (!conversationId || !isOpen(socket)) return;
    const queued = queue.get(conversationId) ?? [];
    queue.delete(conversationId);
    for (const { message, hadBubble } of queued) {
      const isWanted = !hadBubble || hasSendingBubble(targets.main.conversationId, message);
      if (isWanted) sendFrame(socket, message);
    }
  }

  function update(newest: SendTargets): void {
    targets = newest;
  }

  return { update, sendMessage, drainQueuedMessages };
}

/** What waits for a conversation goes out when its socket opens. */
export function useMessageSending(targets: SendTargets) {
  const [sender] = useState(() => createMessageSender(targets));
  useLayoutEffect(() => sender.update(targets));
  const { main, planning } = targets;
  useEffect(() => {
    for (const target of [main, planning]) {
      if (target.connectionState === "OPEN") sender.drainQueuedMessages(target);
    }
  });
  return { sendMessage: sender.sendMessage };
}
