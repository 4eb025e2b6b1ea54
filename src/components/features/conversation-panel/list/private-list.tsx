/*
 * Puts the private list together from top to bottom: skeletons or the empty text, pinned rows,
 * conversations in flight, then folders or threads, a failure notice and the control for more. The
 * query and the arranged conversations come from the caller, while this component holds the open
 * dialog and the expanded threads. Rows ask for a dialog through the shared row renderer, and the
 * dialog is rendered once at the end.
 */
import { useCallback, useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { SettingsNotice } from "#/components/blocks/settings-form/settings-notice.tsx";
import type { usePaginatedConversations } from "#/hooks/conversations/use-paginated-conversations.ts";
import { useOpenNewConversation } from "#/hooks/launch/use-open-new-conversation.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { useIsCreatingConversation } from "#/hooks/use-is-creating-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { ConversationFolderNav } from "../folders/conversation-folder-nav.tsx";
import { LoadMore } from "../folders/load-more.tsx";
import { ConversationCardSkeleton } from "../rows/conversation-card-skeleton.tsx";
import type { FolderLaunchTarget } from "../types.ts";
import { PinnedRows, ThreadList, useFolderRowRenderer } from "./arranged-rows.tsx";
import { InFlightRows } from "./in-flight-rows.tsx";
import { type RowDialog, RowDialogs } from "./row-dialogs.tsx";
import type { useArrangedConversations } from "./use-arranged-conversations.ts";
import { useExpandedThreads } from "./use-expanded-threads.ts";
import type { useFolderStates } from "./use-folder-states.ts";
import { useFillList } from "./use-fill-list.ts";
import { useInFlightConversations } from "./use-in-flight-conversations.ts";
import { useLoadMore } from "./use-load-more.ts";
import { useRowRenderer } from "./use-row-renderer.tsx";

const SKELETON_COUNT = 5;

/**
 * The caller runs these three hooks and hands in what they return, so the types follow the hooks
 * without being written out again.
 */
type PrivateListProps = {
  query: ReturnType<typeof usePaginatedConversations>;
  arranged: ReturnType<typeof useArrangedConversations>;
  folderStates: ReturnType<typeof useFolderStates>;
};

/** The user's own conversations, with all that can be done to them. */
export function PrivateList({ query, arranged, folderStates }: PrivateListProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId: activeConversationId } = useOptionalConversationId();
  // The folders hold only root conversations. That is why the folder navigation gets
  // arranged.activeRootId as its active conversation, while the pinned and in-flight rows get the
  // id that is really open.
  const { all, pinned, threads, folders, isGrouped, entryCount } = arranged;

  const [dialog, setDialog] = useState<RowDialog | null>(null);
  // The time of the last successful read serves as the present, so it stays the same between
  // renders until new data arrives.
  const renderRow = useRowRenderer({
    activeConversationId,
    now: query.dataUpdatedAt,
    openDialog: setDialog,
  });
  // The expanded threads are held here, above both layouts, so switching between folders and the
  // flat list doesn't close them.
  const threadState = { ...useExpandedThreads(arranged.ancestorIds), renderRow };
  const renderFolderRow = useFolderRowRenderer(threads, threadState);

  // Built from all loaded conversations, including those that a filter hides, so that a
  // conversation counts as listed even when no row shows it.
  const listedIds = useMemo(() => new Set(all.map(({ id }) => id)), [all]);
  const inFlight = useInFlightConversations(listedIds);
  // The result is an object of lists, and one list with an entry is enough.
  const isAnyInFlight = Object.values(inFlight).some(({ length }) => length > 0);

  const isCreating = useIsCreatingConversation();
  const openNewConversation = useOpenNewConversation();
  const startInFolder = useCallback(
    ({ workingDir, repository }: FolderLaunchTarget) =>
      void openNewConversation({ workingDir, repository, entryPoint: "sidebar_relaunch_project" }),
    [openNewConversation],
  );

  // The entry count is of folders when grouped and of threads otherwise, so it counts what the
  // user sees being added.
  const { isLoadingMore, loadMore } = useLoadMore(query, { entryCount, isGrouped });
  useFillList(query, arranged);
  // A server that leads in a circle has more to tell, but not how to get there.
  const isCutOff = Boolean(query.data?.pages.at(-1)?.next_page_id) && !query.hasNextPage;
  // A failed refresh leaves the earlier data in place, so the list stays and no notice replaces
  // it. Only a failure with nothing loaded counts here.
  const hasFailed = query.isError && !query.data;
  // Conversations in flight count as content, so the empty text doesn't stand above a row that is
  // just starting.
  const isEmpty = entryCount === 0 && pinned.length === 0 && !isAnyInFlight;

  // The empty text also waits for data, which keeps it away from the skeletons and from a first
  // read that failed. More is not offered while older conversations are hidden.
  return (
    <>
      {query.isPending &&
        Array.from({ length: SKELETON_COUNT }, (_, index) => (
          <ConversationCardSkeleton key={index} />
        ))}
      {query.data && isEmpty && (
        <p className="text-muted px-2 py-6 text-center text-sm">{t(arranged.emptyText)}</p>
      )}
      {pinned.length > 0 && (
        <PinnedRows
          conversations={pinned}
          activeConversationId={activeConversationId}
          hasDivider={!isGrouped}
          renderRow={renderRow}
        />
      )}
      {isAnyInFlight && <InFlightRows {...inFlight} activeConversationId={activeConversationId} />}
      {isGrouped ? (
        <ConversationFolderNav
          folders={folders}
          collapsedIds={folderStates.collapsedIds}
          expandedPreviewIds={folderStates.expandedPreviewIds}
          discoveryIds={arranged.discoveryIds}
          onToggleCollapsed={folderStates.toggleCollapsed}
          onTogglePreview={folderStates.togglePreview}
          isCreating={isCreating}
          activeConversationId={arranged.activeRootId}
          onStartInFolder={startInFolder}
          renderRow={renderFolderRow}
        />
      ) : (
        <ThreadList threads={threads} {...threadState} />
      )}
      {(hasFailed || isCutOff) && (
        <SettingsNotice
          testId="conversation-list-failure"
          text={getRequestErrorMessage(query.error, t(I18nKey.ERROR$GENERIC))}
          onRetry={() => query.refetch()}
        />
      )}
      <LoadMore
        isLoading={isLoadingMore}
        hasMore={query.hasNextPage && !arranged.hidesOlder}
        onLoad={loadMore}
      />
      {dialog && <RowDialogs dialog={dialog} conversations={all} onClose={() => setDialog(null)} />}
    </>
  );
}
