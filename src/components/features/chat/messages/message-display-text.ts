import type { MessageEvent } from "@velquin/agent-server-client";
import { joinTextParts } from "#/utils/conversations/tool-record.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";

/** The text of a message, with the list of files that was added when it was sent. */
export function getMessageDisplayText({ llm_message }: Pick<MessageEvent, "llm_message">): string {
  const content: unknown = llm_message?.content;
  return typeof content === "string" ? content : joinTextParts(content);
}

export function getMessageImageUrls({ llm_message }: Pick<MessageEvent, "llm_message">): string[] {
  const content: unknown = llm_message.content;
  // Older servers send a plain text.
  if (!Array.isArray(content)) return [];
  return content
    .flatMap((part) => (part?.type === "image" ? part.image_urls : []))
    .filter(isFilledText);
}
