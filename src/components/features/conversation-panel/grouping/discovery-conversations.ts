import type { GroupBy } from "#/stores/conversation-panel-preferences.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import type { BackendKind } from "../types.ts";
import { getConversationGroupIds } from "./conversation-folders.ts";

type DiscoveryOptions = {
  /** Shown in any case. */
  forcedId?: string | null;
  groupBy?: GroupBy;
};

/**
 * What the previews of folders are chosen from: conversations of the page on which their folder was
 * first met. So a folder that is shown doesn't grow under the pointer when further pages arrive.
 */
export function getDiscoveryConversationIds(
  conversations: readonly AppConversation[],
  /** The first loaded page that held a conversation. */
  pageIndexes: ReadonlyMap<string, number>,
  backendKind: BackendKind,
  { forcedId, groupBy = "location" }: DiscoveryOptions = {},
): Set<string> {
  const placed = conversations.map((conversation) => ({
    id: conversation.id,
    page: pageIndexes.get(conversation.id) ?? 0,
    groupIds: getConversationGroupIds(conversation, backendKind, groupBy),
  }));
  const firstPages = new Map<string, number>();
  for (const { page, groupIds } of placed) {
    for (const id of groupIds) firstPages.set(id, Math.min(page, firstPages.get(id) ?? page));
  }
  return new Set(
    placed
      .filter(
        ({ id, page, groupIds }) =>
          id === forcedId || groupIds.some((groupId) => firstPages.get(groupId) === page),
      )
      .map(({ id }) => id),
  );
}
