/*
 * Feeds the layouts menu of a cloud backend with the tags, automation names and number of the
 * shared conversations that are loaded.
 */
import { useMemo } from "react";
import { useSharedConversations } from "#/hooks/conversations/use-shared-conversations.ts";
import { getAutomationNameFacets } from "../grouping/automation-filter.ts";
import { getTagFacets } from "../grouping/tag-facets.ts";
import { ConversationLayoutsMenu } from "../view/conversation-layouts-menu.tsx";

export function SharedConversationLayoutsMenu() {
  const { data: conversations } = useSharedConversations();
  // Worked out again only when the data changes; before there is any, both come from an empty
  // list.
  const facets = useMemo(
    () => ({
      tagFacets: getTagFacets(conversations ?? []),
      automationNameFacets: getAutomationNameFacets(conversations ?? []),
    }),
    [conversations],
  );
  return (
    <ConversationLayoutsMenu
      backendKind="cloud"
      {...facets}
      totalConversationsCount={conversations?.length ?? 0}
    />
  );
}
