import type { ConversationEvent } from "@velquin/agent-server-client";
import type { NewEvent } from "./agent-session.ts";

/** The words of a message; empty for any other event. */
export function messageText(event: ConversationEvent | NewEvent | undefined): string {
  if (event?.kind !== "MessageEvent") return "";
  return event.llm_message.content
    .flatMap((part) => (part.type === "text" ? [part.text] : []))
    .join("\n");
}
