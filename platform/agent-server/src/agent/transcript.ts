import type { ConversationEvent } from "@velquin/agent-server-client";
import { toChatMessages } from "./to-chat-messages.ts";

/**
 * The conversation as one text, for questions about it. As messages it would bring its tool calls
 * along, which some endpoints take only together with the tools.
 */
export function transcript(history: readonly ConversationEvent[]): string {
  return toChatMessages(history)
    .filter((message) => message.role !== "system")
    .map((message) => {
      const calls = "tool_calls" in message ? JSON.stringify(message.tool_calls) : "";
      const content = Array.isArray(message.content)
        ? message.content.map((part) => (part.type === "text" ? part.text : "[image]")).join("\n")
        : (message.content ?? "");
      return `<${message.role}>\n${content}${calls}\n</${message.role}>`;
    })
    .join("\n");
}
