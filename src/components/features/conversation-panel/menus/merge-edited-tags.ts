import {
  diffConversationTags,
  patchConversationTags,
} from "#/utils/conversations/conversation-tag-patch.ts";
import {
  CONVERSATION_FLAG_TAG_KEYS,
  type ConversationTags,
  getEditableConversationTagEntries,
} from "#/utils/conversations/conversation-tags.ts";

/** How a conversation stands in its project is the server's to say, and no part of an edit. */
const isLeftToServer = (key: string) => CONVERSATION_FLAG_TAG_KEYS.has(key.trim().toLowerCase());

/** The tags after editing, with those that the editor doesn't show. */
export function mergeEditedTags(
  before: ConversationTags | null | undefined,
  edited: readonly (readonly [key: string, value: string])[],
): ConversationTags {
  const editable = new Set(getEditableConversationTagEntries(before).map(([key]) => key));
  const kept = Object.entries(before ?? {}).filter(
    ([key]) => !editable.has(key) && !isLeftToServer(key),
  );
  return Object.fromEntries([...kept, ...edited]);
}

/** Lays what an edit has changed over tags that may have changed meanwhile. */
export function applyTagEdit(
  before: ConversationTags | null | undefined,
  after: ConversationTags,
  current: ConversationTags | null | undefined,
): ConversationTags {
  const changes = Object.entries(diffConversationTags(before, after));
  return patchConversationTags(
    current,
    Object.fromEntries(changes.filter(([key]) => !isLeftToServer(key))),
  );
}
