/*
 * Sorts conversations into folders by tag or by location, then keeps in each folder only those
 * that are the root of a thread. The threads have to be built from the same conversations, since a
 * conversation that is no thread's root is dropped here.
 */
import type { TFunction } from "i18next";
import type { ConversationPanelPreferences } from "#/stores/conversation-panel-preferences.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import type { Workspace } from "#/types/workspace.ts";
import {
  groupConversationsByLocation,
  groupConversationsByTag,
} from "../grouping/conversation-folders.ts";
import type { BackendKind, ConversationFolder, ConversationThreadNode } from "../types.ts";

/** Children stand below their parents, wherever those are, and not in a folder of their own. */
export function groupConversations(
  conversations: readonly AppConversation[],
  threads: readonly ConversationThreadNode[],
  { groupBy, conversationSort }: Pick<ConversationPanelPreferences, "groupBy" | "conversationSort">,
  backendKind: BackendKind,
  t: TFunction,
  workspaces: readonly Pick<Workspace, "name" | "path">[],
): ConversationFolder[] {
  const folders =
    groupBy === "tag"
      ? groupConversationsByTag(conversations, conversationSort, t)
      : groupConversationsByLocation(conversations, backendKind, conversationSort, t, workspaces);
  const rootIds = new Set(threads.map(({ conversation }) => conversation.id));
  return folders.flatMap((folder) => {
    const roots = folder.conversations.filter(({ id }) => rootIds.has(id));
    // A folder that held only children goes, while one that was empty from the start stays. With a
    // child in /lib and its parent in /app, /lib disappears.
    return roots.length > 0 || folder.conversations.length === 0
      ? { ...folder, conversations: roots }
      : [];
  });
}
