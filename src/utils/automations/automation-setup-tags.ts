/*
 * Builds, reads and removes the string tags that tie a conversation to the setup of an automation.
 * The builders return a new object laid over the given tags, and null or undefined counts as no
 * tags throughout. One tag with a fixed value marks the mode, while the id tags say which draft or
 * automation is being edited. A new key has to join SETUP_TAG_KEYS as well, or stripping leaves it
 * behind.
 */
import type { ConversationTags } from "#/utils/conversations/conversation-tags.ts";

type MaybeTags = ConversationTags | null | undefined;

/** Marks a conversation in which an automation is set up. */
export const AUTOMATION_SETUP_TAG_KEY = "automationsetup";
export const AUTOMATION_SETUP_TAG_VALUE = "draft";

/** The server's draft that the conversation edits. */
const DRAFT_ID_TAG_KEY = "automationdraftid";
/** The automation that a test of that draft created. */
const MATERIALIZED_DRAFT_ID_TAG_KEY = "automationmaterializeddraftid";
/** The existing automation that the conversation edits. */
const EDIT_ID_TAG_KEY = "automationeditid";

const SETUP_TAG_KEYS: ReadonlySet<string> = new Set([
  AUTOMATION_SETUP_TAG_KEY,
  DRAFT_ID_TAG_KEY,
  MATERIALIZED_DRAFT_ID_TAG_KEY,
  EDIT_ID_TAG_KEY,
]);

export function buildAutomationSetupModeTags(tags: MaybeTags): ConversationTags {
  return { ...tags, [AUTOMATION_SETUP_TAG_KEY]: AUTOMATION_SETUP_TAG_VALUE };
}

/**
 * Sets only the mode and the edited id; a draft id already among the tags stays.
 */
export function buildAutomationEditTags(tags: MaybeTags, automationId: string): ConversationTags {
  return { ...buildAutomationSetupModeTags(tags), [EDIT_ID_TAG_KEY]: automationId };
}

export function buildAutomationDraftTags(
  tags: MaybeTags,
  draftId: string,
  materializedAutomationId?: string | null,
): ConversationTags {
  // A null or empty materialized id spreads nothing, so one already in the tags survives.
  return {
    ...buildAutomationSetupModeTags(tags),
    [DRAFT_ID_TAG_KEY]: draftId,
    ...(materializedAutomationId && { [MATERIALIZED_DRAFT_ID_TAG_KEY]: materializedAutomationId }),
  };
}

export function stripAutomationSetupTags(tags: MaybeTags): ConversationTags {
  const others = Object.entries(tags ?? {}).filter(([key]) => !SETUP_TAG_KEYS.has(key));
  return Object.fromEntries(others);
}

export function isAutomationSetupConversation(tags: MaybeTags): boolean {
  return tags?.[AUTOMATION_SETUP_TAG_KEY] === AUTOMATION_SETUP_TAG_VALUE;
}

/**
 * A blank id counts as none: it trims to an empty string, which becomes null.
 */
export function getAutomationDraftIdTag(tags: MaybeTags): string | null {
  return tags?.[DRAFT_ID_TAG_KEY]?.trim() || null;
}

export function getAutomationEditIdTag(tags: MaybeTags): string | null {
  return tags?.[EDIT_ID_TAG_KEY]?.trim() || null;
}
