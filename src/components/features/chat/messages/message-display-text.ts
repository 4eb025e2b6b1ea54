import type { MessageEvent } from "@velquin/agent-server-client";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { joinTextParts } from "#/utils/conversations/tool-record.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";

/** The text of a message without the list of files that was added when it was sent. */
export function getMessageDisplayText({ llm_message }: Pick<MessageEvent, "llm_message">): string {
  const content: unknown = llm_message?.content;
  if (typeof content === "string") return content;
  const text = joinTextParts(content);
  const hasImages = Array.isArray(content) && content.some((part) => part?.type === "image");
  if (!hasImages) return text;
  const [shown = ""] = text.split(i18n.t(I18nKey.CHAT_INTERFACE$AUGMENTED_PROMPT_FILES_TITLE));
  return shown;
}

export function getMessageImageUrls({ llm_message }: Pick<MessageEvent, "llm_message">): string[] {
  const content: unknown = llm_message.content;
  // Older servers send a plain text.
  if (!Array.isArray(content)) return [];
  return content
    .flatMap((part) => (part?.type === "image" ? part.image_urls : []))
    .filter(isFilledText);
}
