/*
 * Turns tags into "key=value" strings, called facets, which serve as choices, labels and filter
 * values alike. Filtering builds each conversation's facets with the same function that the
 * choices come from, so plain string comparison is enough.
 */
import type { TFunction } from "i18next";
import type { AppConversation } from "#/types/app-conversation.ts";
import { getConversationTagEntries } from "#/utils/conversations/conversation-tags.ts";
import {
  formatTagKeyLabel,
  formatTagValueLabel,
  isAutomationSetupTagKey,
} from "../rows/tag-labels.ts";

/** Each visible tag as its key, "=" and its value. */
export const getConversationTagFacets = ({ tags }: AppConversation): string[] =>
  getConversationTagEntries(tags).map(([key, value]) => `${key}=${value}`);

/** The tags to choose from. */
export const getTagFacets = (conversations: readonly AppConversation[]): string[] =>
  [...new Set(conversations.flatMap(getConversationTagFacets))].sort((a, b) => a.localeCompare(b));

export function formatTagFacetLabel(facet: string, t: TFunction): string {
  // Only the first "=" separates: "a=b=c" has the key "a" and the value "b=c".
  const [key = ""] = facet.split("=", 1);
  const value = facet.slice(key.length + 1);
  if (isAutomationSetupTagKey(key) && value === "draft") {
    return `${formatTagKeyLabel(key, t)}: ${formatTagValueLabel(key, value, t)}`;
  }
  // A tag without a value, "urgent=", is shown as "urgent".
  return facet.endsWith("=") ? facet.slice(0, -1) : facet;
}

/** Leaves those that have any of the selected tags; ones that no conversation has don't count. */
export function filterConversationsByTagFacets(
  conversations: readonly AppConversation[],
  selectedFacets: readonly string[],
  availableFacets: readonly string[],
): readonly AppConversation[] {
  const facets = new Set(selectedFacets.filter((facet) => availableFacets.includes(facet)));
  // Checked after the unavailable facets are dropped, so a selection left over from tags that are
  // gone shows everything instead of an empty list.
  if (!facets.size) return conversations;
  return conversations.filter((conversation) =>
    getConversationTagFacets(conversation).some((facet) => facets.has(facet)),
  );
}
