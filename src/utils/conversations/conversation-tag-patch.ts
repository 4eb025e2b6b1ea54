/*
 * Finds the difference between two sets of tags, applies it to a third, and can take a change back
 * without losing later ones. An undo is a backwards diff, reduced to what still stands and then
 * applied as a patch.
 */
import type { ConversationTags } from "./conversation-tags.ts";

/** What changes about a conversation's tags; null removes one. */
export type ConversationTagPatch = Record<string, string | null>;

export function diffConversationTags(
  before: ConversationTags | null | undefined,
  after: ConversationTags,
): ConversationTagPatch {
  const patch: ConversationTagPatch = {};
  for (const key of Object.keys(before ?? {})) if (!Object.hasOwn(after, key)) patch[key] = null;
  for (const [key, value] of Object.entries(after)) if (before?.[key] !== value) patch[key] = value;
  return patch;
}

export function patchConversationTags(
  tags: ConversationTags | null | undefined,
  patch: ConversationTagPatch,
): ConversationTags {
  const patched = { ...tags };
  for (const [key, value] of Object.entries(patch)) {
    if (value === null) delete patched[key];
    else patched[key] = value;
  }
  return patched;
}

/** `now` without what led from `before` to `after`, as far as that hasn't been changed again. */
export function undoTagChange(
  now: ConversationTags | null | undefined,
  before: ConversationTags | null | undefined,
  after: ConversationTags | null | undefined,
): ConversationTags {
  // Going from `after` to `before` gives old values back, and null for tags that the change had
  // added.
  const undoing = Object.entries(diffConversationTags(after, before ?? {}));
  // With "1" before, "2" after and "3" now, the "3" stays. A removed tag that is still missing
  // compares as undefined on both sides, so it is restored.
  const standing = undoing.filter(([key]) => now?.[key] === after?.[key]);
  return patchConversationTags(now, Object.fromEntries(standing));
}
