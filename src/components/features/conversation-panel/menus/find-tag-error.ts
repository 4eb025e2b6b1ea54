/*
 * Finds the first rule that a tag breaks, with its name tested before its value, and returns the
 * message key for it, or null.
 */
import { I18nKey } from "#/i18n/declaration.ts";
import {
  HIDDEN_FLAG_TAG_KEYS,
  RESERVED_CONVERSATION_TAG_KEYS,
} from "#/utils/conversations/conversation-tags.ts";

/** The agent server takes no other names. */
const TAG_KEY_PATTERN = /^[a-z0-9]+$/;
const MAX_VALUE_LENGTH = 256;

export type TagEntry = readonly [key: string, value: string];

/** Why the tag can't join the others. */
export function findTagError([key, value]: TagEntry, others: readonly TagEntry[]): I18nKey | null {
  if (!TAG_KEY_PATTERN.test(key)) return I18nKey.CONVERSATION$TAG_KEY_INVALID;
  if (RESERVED_CONVERSATION_TAG_KEYS.has(key) || HIDDEN_FLAG_TAG_KEYS.has(key)) {
    return I18nKey.CONVERSATION$TAG_KEY_RESERVED;
  }
  // The others must not include the tag being edited, or it would count as its own duplicate.
  if (others.some(([other]) => other === key)) return I18nKey.CONVERSATION$TAG_KEY_DUPLICATE;
  return value.length > MAX_VALUE_LENGTH ? I18nKey.CONVERSATION$TAG_VALUE_INVALID : null;
}
