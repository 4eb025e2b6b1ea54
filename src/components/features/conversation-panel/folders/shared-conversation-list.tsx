/*
 * Shows the organisation's shared conversations as folders or, if there are none, as one flat
 * list, with LoadMore below for the next page. The loaded rows and the panel's preferences go
 * through arrangeSharedConversations, whose result decides between the two. Collapsed folders,
 * expanded previews and the open menu are kept in state here, so they are gone once the list
 * unmounts.
 */
import { useQuery } from "@tanstack/react-query";
import { useCallback, useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { SettingsNotice } from "#/components/blocks/settings-form/settings-notice.tsx";
import { LongList } from "#/components/shared/long-list.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { cloudCurrentUserOptions } from "#/hooks/cloud/cloud-current-user-options.ts";
import { useCloudOrgMemberEmails } from "#/hooks/cloud/use-cloud-org-member.ts";
import { useSharedConversations } from "#/hooks/conversations/use-shared-conversations.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { useConversationPanelPreferences } from "#/stores/conversation-panel-preferences.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { ConversationCardSkeleton } from "../rows/conversation-card-skeleton.tsx";
import type { RowPlace } from "../types.ts";
import { arrangeSharedConversations } from "./arrange-shared-conversations.ts";
import { ConversationFolderNav } from "./conversation-folder-nav.tsx";
import { LoadMore } from "./load-more.tsx";
import { ESTIMATED_ROW_HEIGHT, getConversationId } from "./long-list-of-rows.ts";
import { SharedConversationRow } from "./shared-conversation-row.tsx";
import { toggleSetMember } from "#/utils/data/toggle-set-member.ts";

/**
 * One constant array, as a new one on each render would make the memo below run every time while
 * there is no data.
 */
const NONE: AppConversation[] = [];
/**
 * Both sets of ids start from this one object, so toggling has to make a new set and leave this
 * one as it is.
 */
const NO_IDS: ReadonlySet<string> = new Set();

/** What the members of the organisation share, laid out like the user's own conversations. */
export function SharedConversationList() {
  const { t } = useTranslation();
  const { backend, orgId } = useActiveBackend();
  const { conversationId } = useOptionalConversationId();
  const { data: me } = useQuery(cloudCurrentUserOptions(backend, orgId));
  const preferences = useConversationPanelPreferences();
  const query = useSharedConversations();
  const all = query.data ?? NONE;
  // The empty array drops conversations without a creator. An id comes up several times if a
  // member has shared several.
  const creators = useCloudOrgMemberEmails(
    all.flatMap(({ created_by_user_id: userId }) => userId ?? []),
  );

  // Lists the closed folders rather than the open ones, so a folder that a later page brings isn't
  // collapsed.
  const [collapsedIds, setCollapsedIds] = useState(NO_IDS);
  const [expandedPreviewIds, setExpandedPreviewIds] = useState(NO_IDS);
  // One id for the whole list, so opening a menu closes the one that was open.
  const [openMenuId, setOpenMenuId] = useState<string | null>(null);
  // The updater form needs no current set from outside, so the callback never changes.
  const toggleCollapsed = useCallback(
    (folderId: string) => setCollapsedIds((ids) => toggleSetMember(ids, folderId)),
    [],
  );
  const togglePreview = useCallback(
    (folderId: string) => setExpandedPreviewIds((ids) => toggleSetMember(ids, folderId)),
    [],
  );

  // The time of the last successful fetch goes in, not the current time, which would differ on
  // each render and defeat the memo.
  const { conversations, folders, hidesOlder, emptyText } = useMemo(
    () => arrangeSharedConversations(all, preferences, query.dataUpdatedAt, t),
    [all, preferences, query.dataUpdatedAt, t],
  );

  // As long as the user isn't known this is null, and no row counts as their own.
  const userId = me?.userId ?? null;
  const renderRow = useCallback(
    (conversation: AppConversation, { folderId }: RowPlace = {}) => {
      // A conversation can be drawn in several folders, and only the row that was clicked may open
      // its menu. Conversation 7 in folder tag:a gets tag:a:7, in the flat list just 7.
      const menuId = folderId ? `${folderId}:${conversation.id}` : conversation.id;
      const creatorId = conversation.created_by_user_id;
      // No creator is shown during the lookup; after it, the email or, without one, the bare id.
      const creator = creatorId ? creators[creatorId] : undefined;
      return (
        <SharedConversationRow
          conversation={conversation}
          createdBy={creator?.isLoading ? undefined : (creator?.email ?? creatorId ?? undefined)}
          isOwn={creatorId !== null && creatorId === userId}
          isActive={conversation.id === conversationId}
          menuId={menuId}
          isMenuOpen={menuId === openMenuId}
          onOpenMenu={setOpenMenuId}
        />
      );
    },
    [creators, userId, conversationId, openMenuId],
  );
  // Passes no place, so the menu's id is the conversation's own.
  const renderFlatRow = useCallback(
    (conversation: AppConversation) => renderRow(conversation),
    [renderRow],
  );

  if (query.isPending) return <Skeletons />;
  // If a later fetch fails, the rows loaded before it stay; the notice comes only when there are
  // none to show.
  if (!query.data) {
    return (
      <SettingsNotice
        testId="shared-conversation-list-failure"
        text={getRequestErrorMessage(query.error, t(I18nKey.ERROR$GENERIC))}
        onRetry={() => query.refetch()}
      />
    );
  }
  // No further page is offered while the arrangement hides older conversations, even if the query
  // has one.
  return (
    <div data-testid="shared-conversation-list" className="flex flex-col">
      {conversations.length === 0 && folders.length === 0 && (
        <p className="text-muted px-2 py-6 text-center text-sm">{t(emptyText)}</p>
      )}
      {folders.length > 0 ? (
        <ConversationFolderNav
          folders={folders}
          collapsedIds={collapsedIds}
          expandedPreviewIds={expandedPreviewIds}
          onToggleCollapsed={toggleCollapsed}
          onTogglePreview={togglePreview}
          activeConversationId={conversationId}
          renderRow={renderRow}
        />
      ) : (
        <LongList
          items={conversations}
          getKey={getConversationId}
          renderItem={renderFlatRow}
          estimatedItemHeight={ESTIMATED_ROW_HEIGHT}
        />
      )}
      <LoadMore
        isLoading={query.isFetchingNextPage}
        hasMore={query.hasNextPage && !hidesOlder}
        onLoad={() => void query.fetchNextPage()}
      />
    </div>
  );
}

function Skeletons() {
  return Array.from({ length: 5 }, (_, index) => <ConversationCardSkeleton key={index} />);
}
