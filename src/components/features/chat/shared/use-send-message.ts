/*
 * Turns a composer's message into content parts, text before images, and passes them to the send
 * function of the conversation's socket context.
 */
import type { ContentPart } from "@velquin/agent-server-client";
import { useCallback } from "react";
import { useConversationWebSocket } from "#/contexts/conversation-websocket/conversation-websocket-context.ts";
import type { MessageAction } from "./message-action.ts";

/** Sends to the agent of the open conversation; outside of one nothing is sent. */
export function useSendMessage() {
  const sendMessage = useConversationWebSocket()?.sendMessage;
  const send = useCallback(
    async ({ args }: MessageAction): Promise<{ queued: boolean }> => {
      const content: ContentPart[] = [];
      if (args.content) content.push({ type: "text", text: args.content });
      if (args.image_urls.length > 0) content.push({ type: "image", image_urls: args.image_urls });
      // Without a socket, or with neither text nor images, the promise resolves to not queued and
      // doesn't reject, so a caller has to look at the result.
      if (!sendMessage || content.length === 0) return { queued: false };
      return sendMessage({ role: "user", content });
    },
    [sendMessage],
  );
  return { send };
}
