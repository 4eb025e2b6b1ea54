/*
 * Reads and changes the flags among a conversation's tags, where a set flag is the text "true" and
 * a cleared one has no key. One change, from keys to booleans, can be turned into the complete
 * tags or into a patch with nulls. Who resolved a conversation is a value of its own instead of a
 * flag, and a parsed note supplies the source and percentage for the label.
 */
import { I18nKey } from "#/i18n/declaration.ts";
import type { ConversationTags } from "./conversation-tags.ts";

export const PINNED_TAG = "pinned";
export const ARCHIVED_TAG = "archived";
export const RESOLVED_TAG = "resolved";
export const RESOLVE_NOTE_TAG = "resolvenote";
export const CONVERSATION_TAG_FLAG_VALUE = "true";

type FlagChange = Record<string, boolean>;

export function hasConversationTagFlag(tags: ConversationTags | null | undefined, key: string) {
  return tags?.[key] === CONVERSATION_TAG_FLAG_VALUE;
}

export const isPinned = ({ tags }: { tags?: ConversationTags | null }): boolean =>
  hasConversationTagFlag(tags, PINNED_TAG);

/** All tags as they are after the change. */
export function withConversationTagFlags(
  tags: ConversationTags | null | undefined,
  change: FlagChange,
): ConversationTags {
  // The copy keeps the caller's tags as they were; null or undefined tags become an empty object.
  const changed = { ...tags };
  for (const [key, isSet] of Object.entries(change)) {
    if (isSet) changed[key] = CONVERSATION_TAG_FLAG_VALUE;
    else delete changed[key];
  }
  return changed;
}

/** Only the change, for a server that merges it into the tags; null removes a tag. */
export function conversationTagFlagPatch(change: FlagChange): Record<string, string | null> {
  return Object.fromEntries(
    Object.entries(change).map(([key, isSet]) => [key, isSet ? CONVERSATION_TAG_FLAG_VALUE : null]),
  );
}

export function getResolvedTagValue(
  tags: ConversationTags | null | undefined,
): "user" | "auto" | null {
  // The flag text "true" gives null here, as does a missing tag.
  const value = tags?.[RESOLVED_TAG];
  return value === "user" || value === "auto" ? value : null;
}

/** Why a conversation was resolved without the user. */
export type ResolveNote = { source: "agent" } | { source: "critic" | "judge"; percent: number };

export function parseResolveNote(text: string | null | undefined): ResolveNote | null {
  const note = text?.trim() ?? "";
  if (note === "agent") return { source: "agent" };
  // Takes 0 or 1 with optional decimals, one space and one word. Without a match, the empty list
  // leaves `share` undefined.
  const [, share, source] = /^([01](?:\.\d+)?) (\w+)$/.exec(note) ?? [];
  // The pattern lets "1.5 critic" through, so the upper limit is checked here.
  if (share === undefined || Number(share) > 1) return null;
  return {
    source: source === "critic" ? "critic" : "judge",
    percent: Math.round(Number(share) * 100),
  };
}

export function getAutoResolvedLabel(note: ResolveNote) {
  if (note.source === "agent") return { key: I18nKey.PROJECTS$AUTO_RESOLVED_AGENT, params: {} };
  const { source, percent } = note;
  const key =
    source === "critic" ? I18nKey.PROJECTS$AUTO_RESOLVED_CRITIC : I18nKey.PROJECTS$AUTO_RESOLVED;
  return { key, params: { percent } };
}
