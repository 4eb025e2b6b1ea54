/*
 * Turns the loaded pages and the user's preferences into what the panel shows. The conversations
 * pass through a chain of memoised steps: duplicates and archived ones go first, then the
 * automation and tag filters apply, then scope and age, and the rest is sorted, threaded and, if
 * asked for, put into folders. Pinned conversations and the filter choices branch off before the
 * filters. The order matters, as each step works on the result of an earlier one.
 */
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import type { ConversationPage } from "#/hooks/conversations/refresh-conversation-pages.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  OLDER_CONVERSATION_CUTOFFS,
  useConversationPanelPreferences,
} from "#/stores/conversation-panel-preferences.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import type { Workspace } from "#/types/workspace.ts";
import {
  type ExecutionStatus,
  isLiveExecutionStatus,
} from "#/utils/conversations/execution-status.ts";
import { isPinned } from "#/utils/conversations/conversation-tag-flags.ts";
import { getPathBasename } from "#/utils/conversations/workspace-paths.ts";
import { uniqueById } from "#/utils/data/unique-by-id.ts";
import {
  filterConversationsByAutomation,
  getAutomationNameFacets,
} from "../grouping/automation-filter.ts";
import { buildConversationThreads } from "../grouping/conversation-threads.ts";
import { getDiscoveryConversationIds } from "../grouping/discovery-conversations.ts";
import { applyGroupFolderOrder } from "../grouping/folder-order.ts";
import { sortConversations } from "../grouping/sort-conversations.ts";
import { splitConversationsByAge } from "../grouping/split-by-age.ts";
import { filterConversationsByTagFacets, getTagFacets } from "../grouping/tag-facets.ts";
import type { BackendKind } from "../types.ts";
import { getListedAncestorIds } from "./conversation-ancestors.ts";
import { isArchived } from "./conversation-flags.ts";
import { groupConversations } from "./group-conversations.ts";

type Source = {
  /** Missing while they load. */
  pages: readonly ConversationPage[] | undefined;
  /** When they were read. */
  now: number;
  /**
   * Null while no conversation is open.
   */
  activeConversationId: string | null;
  backendKind: BackendKind;
  /** Folders that are shown even while nothing stands in them. */
  workspaces?: readonly Workspace[];
};

/**
 * Shared constants, because an empty array written as a default would be new on each render and
 * make the memoised steps run again.
 */
const NO_PAGES: readonly ConversationPage[] = [];
const NO_WORKSPACES: readonly Workspace[] = [];

/** Those that somebody has worked in, although nobody has registered them. */
const getChosenWorkspaces = (conversations: readonly AppConversation[]) =>
  conversations.flatMap(({ selected_workspace: path }) =>
    path ? { path, name: getPathBasename(path) || path } : [],
  );

/** The page on which each conversation was first met. */
function indexPages(pages: readonly ConversationPage[]): Map<string, number> {
  const indexes = new Map<string, number>();
  for (const [index, { items }] of pages.entries()) {
    // The first page wins: an id on pages 0 and 1 keeps 0.
    for (const { id } of items) if (!indexes.has(id)) indexes.set(id, index);
  }
  return indexes;
}

/**
 * What the user's preferences make of the loaded conversations. Each step is only done again when its
 * own input has changed: the list is refreshed all day, and may be long.
 */
export function useArrangedConversations({
  pages = NO_PAGES,
  now,
  activeConversationId,
  backendKind,
  workspaces = NO_WORKSPACES,
}: Source) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const {
    showArchivedConversations,
    automationFilterMode,
    selectedAutomationNames,
    selectedTagFacets,
    threadScope,
    olderConversationCutoff,
    showOlderConversations,
    conversationSort,
    organizeMode,
    groupBy,
    groupFolderOrder,
  } = useConversationPanelPreferences();
  const isGrouped = organizeMode === "grouped";

  // Pages can overlap when the list shifts between two reads, so the same conversation may arrive
  // twice.
  const all = useMemo(() => uniqueById(pages.flatMap(({ items }) => items)), [pages]);
  const visible = useMemo(
    () => (showArchivedConversations ? all : all.filter((one) => !isArchived(one))),
    [all, showArchivedConversations],
  );
  // Taken before the filters, so the parents of the open conversation are known even when a filter
  // hides them.
  const ancestorIds = useMemo(
    () => getListedAncestorIds(activeConversationId, visible),
    [activeConversationId, visible],
  );
  // Pinned ones are taken from here and left out of the rows further down, so none is shown twice
  // and no filter hides them.
  const pinned = useMemo(() => visible.filter(isPinned), [visible]);

  // The choices are gathered before filtering. Otherwise choosing one name or tag would remove the
  // others from the menu.
  const automationNameFacets = useMemo(() => getAutomationNameFacets(visible), [visible]);
  const tagFacets = useMemo(() => getTagFacets(visible), [visible]);
  const byAutomation = useMemo(
    () =>
      filterConversationsByAutomation(
        visible,
        automationFilterMode,
        selectedAutomationNames,
        automationNameFacets,
      ),
    [visible, automationFilterMode, selectedAutomationNames, automationNameFacets],
  );
  const filtered = useMemo(
    () => filterConversationsByTagFacets(byAutomation, selectedTagFacets, tagFacets),
    [byAutomation, selectedTagFacets, tagFacets],
  );

  const { recent, older } = useMemo(() => {
    // With any scope but "all", a conversation needs a live status to stay.
    const scoped = filtered.filter(
      (one) =>
        !isPinned(one) &&
        (threadScope === "all" ||
          isLiveExecutionStatus(one.execution_status as ExecutionStatus | null)),
    );
    const cutoff = OLDER_CONVERSATION_CUTOFFS[olderConversationCutoff];
    // Age is measured from the time of reading, so a conversation changes sides only with a new
    // read or another cutoff.
    return splitConversationsByAge(scoped, cutoff, now);
  }, [filtered, threadScope, olderConversationCutoff, now]);
  // True only if something is really held back, not merely because the preference is off.
  const hidesOlder = older.length > 0 && !showOlderConversations;
  // Recent and older ones are joined before sorting, as the chosen order has to hold across both.
  const shown = useMemo(
    () => sortConversations(hidesOlder ? recent : [...recent, ...older], conversationSort),
    [hidesOlder, recent, older, conversationSort],
  );
  const threads = useMemo(
    () => buildConversationThreads(shown, conversationSort),
    [shown, conversationSort],
  );

  const folders = useMemo(() => {
    if (!isGrouped) return [];
    const preferences = { groupBy, conversationSort };
    // The registered workspaces come first, followed by those found in the conversations. These
    // are taken from the visible ones, so a folder can exist although a filter hides all that
    // stood in it.
    const places = [...workspaces, ...getChosenWorkspaces(visible)];
    const grouped = groupConversations(shown, threads, preferences, backendKind, t, places);
    // The user's own order is applied last, to the finished folders.
    return applyGroupFolderOrder(grouped, groupFolderOrder);
  }, [
    isGrouped,
    shown,
    threads,
    groupBy,
    conversationSort,
    backendKind,
    t,
    workspaces,
    visible,
    groupFolderOrder,
  ]);
  // The last ancestor is the top of the thread: for an open grandchild the ancestors are child and
  // parent, which gives parent. Without ancestors the open conversation is its own root.
  const activeRootId = ancestorIds.at(-1) ?? activeConversationId;
  // Only folders use these ids, so the flat list skips the work and gets undefined. The root of
  // the open conversation is passed as forcedId, since a folder lists roots and not the children
  // below them.
  const discoveryIds = useMemo(
    () =>
      isGrouped
        ? getDiscoveryConversationIds(shown, indexPages(pages), backendKind, {
            forcedId: activeRootId,
            groupBy,
          })
        : undefined,
    [isGrouped, shown, pages, backendKind, activeRootId, groupBy],
  );

  let emptyText: I18nKey = I18nKey.CONVERSATION$NO_CONVERSATIONS;
  // Names the first filter that left nothing. If the scope or the age removed the rest, the
  // general text stays.
  if (visible.length > 0 && byAutomation.length === 0) {
    emptyText = I18nKey.CONVERSATION_PANEL$NO_AUTOMATION_MATCHES;
  } else if (byAutomation.length > 0 && filtered.length === 0) {
    emptyText = I18nKey.CONVERSATION_PANEL$NO_TAG_MATCHES;
  }
  // For unfoldedCount, shown minus threads is the number of children. With 8 loaded, 5 shown and 3
  // threads, 2 are folded away and 6 remain, hidden and pinned ones included.
  return {
    all,
    pinned,
    /** In chronological order; in folders, below what stands there. */
    threads,
    folders,
    isGrouped,
    discoveryIds,
    ancestorIds,
    activeRootId,
    automationNameFacets,
    tagFacets,
    hidesOlder,
    /** What a further page can add to. */
    entryCount: isGrouped ? folders.length : threads.length,
    /** Of the loaded ones, those that don't stand folded below another. */
    unfoldedCount: all.length - (shown.length - threads.length),
    hasEmptyFolder: folders.some(({ conversations }) => conversations.length === 0),
    emptyText,
  };
}
