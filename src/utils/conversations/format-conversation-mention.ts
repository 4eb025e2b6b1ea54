const MAX_TITLE_LENGTH = 80;

/** A link to another conversation, as it stands in a message. */
export function formatConversationMention(title: string, id: string): string {
  const plain = title.replace(/[\s\p{Bidi_Control}"[\]()\\`]+/gu, " ").trim();
  const short = plain.slice(0, MAX_TITLE_LENGTH).trim() || "untitled conversation";
  return `[${short}](conversation:${id.replaceAll("-", "").toLowerCase()})`;
}
