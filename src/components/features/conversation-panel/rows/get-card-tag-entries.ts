import {
  type ConversationTags,
  getConversationTagEntries,
} from "#/utils/conversations/conversation-tags.ts";
import { normalizeTagText } from "./tag-labels.ts";

/** Without what only a project's own page explains: that it has the conversation, and how that ended. */
export function getCardTagEntries(tags: ConversationTags | null | undefined) {
  const entries = getConversationTagEntries(tags);
  const isProject = ([key]: [string, string]) => normalizeTagText(key) === "project";
  if (!entries.some(isProject)) return entries;
  return entries.filter((entry) => !isProject(entry) && normalizeTagText(entry[0]) !== "resolved");
}
