/*
 * Turns the shared conversations into either a sorted flat list or ordered folders. They first
 * pass the automation filter, then the tag filter, then the split by age; only what is left gets
 * sorted or grouped. The time and the preferences come in as arguments, and the result also tells
 * whether older conversations were held back.
 */
import type { TFunction } from "i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import {
  type ConversationPanelPreferences,
  OLDER_CONVERSATION_CUTOFFS,
} from "#/stores/conversation-panel-preferences.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import {
  filterConversationsByAutomation,
  getAutomationNameFacets,
} from "../grouping/automation-filter.ts";
import {
  groupConversationsByLocation,
  groupConversationsByTag,
} from "../grouping/conversation-folders.ts";
import { applyGroupFolderOrder } from "../grouping/folder-order.ts";
import { sortConversations } from "../grouping/sort-conversations.ts";
import { splitConversationsByAge } from "../grouping/split-by-age.ts";
import { filterConversationsByTagFacets, getTagFacets } from "../grouping/tag-facets.ts";
import type { ConversationFolder } from "../types.ts";

type Arrangement = {
  /** Sorted; empty when they stand in folders. */
  conversations: AppConversation[];
  /**
   * Empty in the chronological mode, where the flat list is used.
   */
  folders: ConversationFolder[];
  /**
   * True only when something is really held back, not merely because the preference is off.
   */
  hidesOlder: boolean;
  /** Why nothing is left, if so. */
  emptyText: I18nKey;
};

/** Lays out what an organisation shares as the user's preferences ask. */
export function arrangeSharedConversations(
  all: readonly AppConversation[],
  preferences: ConversationPanelPreferences,
  now: number,
  t: TFunction,
): Arrangement {
  const { conversationSort, automationFilterMode } = preferences;
  const byAutomation = filterConversationsByAutomation(
    all,
    automationFilterMode,
    preferences.selectedAutomationNames,
    getAutomationNameFacets(all),
  );
  // The facets come from the full list here too, so the automation filter doesn't change them.
  const byTag = filterConversationsByTagFacets(
    byAutomation,
    preferences.selectedTagFacets,
    getTagFacets(all),
  );
  const cutoff = OLDER_CONVERSATION_CUTOFFS[preferences.olderConversationCutoff];
  const { recent, older } = splitConversationsByAge(byTag, cutoff, now);
  const hidesOlder = !preferences.showOlderConversations && older.length > 0;
  // Of 10 conversations with 3 older ones, 7 are shown while older ones are off. With none older,
  // all 10 stay and hidesOlder is false.
  const shown = hidesOlder ? recent : byTag;

  let emptyText: I18nKey = I18nKey.CONVERSATION$NO_CONVERSATIONS;
  // Names the filter that took the last ones: with 5 conversations, 2 after the automation filter
  // and 0 after the tags, it is the tag text. If only the age split leaves nothing, the general
  // text stays.
  if (all.length > 0 && byAutomation.length === 0) {
    emptyText = I18nKey.CONVERSATION_PANEL$NO_AUTOMATION_MATCHES;
  } else if (byAutomation.length > 0 && byTag.length === 0) {
    emptyText = I18nKey.CONVERSATION_PANEL$NO_TAG_MATCHES;
  }

  if (preferences.organizeMode === "chronological") {
    const conversations = sortConversations(shown, conversationSort);
    return { conversations, folders: [], hidesOlder, emptyText };
  }
  const folders =
    preferences.groupBy === "tag"
      ? groupConversationsByTag(shown, conversationSort, t)
      : groupConversationsByLocation(shown, "cloud", conversationSort, t);
  return {
    conversations: [],
    folders: applyGroupFolderOrder(folders, preferences.groupFolderOrder),
    hidesOlder,
    emptyText,
  };
}
