import { compactId } from "@velquin/agent-server-client";
import { I18nKey } from "#/i18n/declaration.ts";

const LABELS = new Map([
  ["Sent by", I18nKey.PROJECTS$HEADER_SENT_BY],
  ["Update from", I18nKey.PROJECTS$HEADER_UPDATE_FROM],
  ["Reply in", I18nKey.PROJECTS$HEADER_REPLY_IN],
  ["Message from the user in", I18nKey.PROJECTS$HEADER_USER_IN],
  ["Paused by the user:", I18nKey.PROJECTS$HEADER_PAUSED],
]);

/** A phrase, and then a mention of the conversation or only its title. */
const HEADER = new RegExp(
  String.raw`^(${[...LABELS.keys()].join("|")}) (?:\[([^\]]+)\]\(conversation:([\da-f-]{32,36})\)|([^,]+))`,
  "i",
);

export type ProjectMessageHeader = {
  label: I18nKey;
  title: string;
  conversationId: string | null;
  /** The message after the header. */
  body: string;
};

/**
 * The first line of a message that one conversation of a project has sent to another. Only the server
 * names a sender: what a user or a file says in the same words stays text.
 */
export function parseProjectMessageHeader(
  text: string,
  sender: string | undefined,
): ProjectMessageHeader | null {
  if (!sender?.startsWith("conversation:") || !text.startsWith("[")) return null;
  const [line = ""] = text.split(/[\r\n]/, 1);
  const end = line.lastIndexOf("]");
  const parts = end > 0 && HEADER.exec(line.slice(1, end));
  if (!parts) return null;
  const [, phrase = "", linkTitle, linkedId = "", plainTitle = ""] = parts;
  const id = compactId(linkedId);
  return {
    label: LABELS.get(phrase) ?? I18nKey.PROJECTS$HEADER_SENT_BY,
    title: (linkTitle ?? plainTitle).trim(),
    conversationId: id.length === 32 ? id : null,
    body: text.slice(end + 1).trimStart(),
  };
}
