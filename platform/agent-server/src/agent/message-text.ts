import type { ConversationEvent } from "@velquin/agent-server-client";

/** The words of a message; empty for any other event. */
export function messageText(event: ConversationEvent | undefined): string {
  if (event?.kind !== "MessageEvent") return "";
  return event.llm_message.content
    .flatMap((part) => (part.type === "text" ? [part.text] : []))
    .join("\n");
}
