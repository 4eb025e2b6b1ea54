/*
 * Supplies the function that turns a conversation into a row, for folders, the pinned section and
 * the plain list alike. It gathers here what the rows have in common, such as preferences, agent
 * profiles and the open menu, so that each row gets finished values as props. The actions come
 * from useRowActions, which gets the setter of the open menu from here and passes dialogs on to
 * the caller. A conversation marked as broken takes another path and gets a card that can only be
 * deleted.
 */
import { useCallback, useState } from "react";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAgentProfiles } from "#/hooks/agent-profiles/use-agent-profiles.ts";
import { useWithBackendSelectionParams } from "#/hooks/backends/use-with-backend-selection-params.ts";
import { useConversationTitleResolver } from "#/hooks/conversations/use-conversation-title-resolver.ts";
import { PHONE_LAYOUT_MAX_WIDTH, useBreakpoint } from "#/hooks/page/use-breakpoint.ts";
import { useConversationPanelPreferences } from "#/stores/conversation-panel-preferences.ts";
import { isPinned } from "#/utils/conversations/conversation-tag-flags.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { formatTimeDelta } from "#/utils/data/format-time-delta.ts";
import { ConversationListRow } from "../rows/conversation-list-row.tsx";
import { CorruptedConversationCard } from "../rows/corrupted-conversation-card.tsx";
import type { RenderConversationRow } from "../types.ts";
import { isArchived, isExplicitlyArchived } from "./conversation-flags.ts";
import type { RowDialog } from "./row-dialogs.tsx";
import { useRowActions } from "./use-row-actions.ts";

type Options = {
  activeConversationId: string | null;
  /** When the conversations were read. */
  now: number;
  openDialog: (dialog: RowDialog) => void;
};

/**
 * Draws a conversation, wherever it stands. The function changes with what all rows depend on, but a
 * row that gets the same from it isn't drawn again.
 */
export function useRowRenderer({
  activeConversationId,
  now,
  openDialog,
}: Options): RenderConversationRow {
  // One id for the whole list, so opening a menu closes the one that was open before.
  const [openMenuId, openMenu] = useState<string | null>(null);
  const actions = useRowActions({ openDialog, openMenu });
  const { backend } = useActiveBackend();
  // Tags can't be edited from the rows of a backend that offers accounts.
  const allowEditTags = !offers(backend, "accounts");
  const agentProfiles = useAgentProfiles().data?.profiles;
  const resolveTitle = useConversationTitleResolver();
  const withBackendSelectionParams = useWithBackendSelectionParams();
  const isInMobileDrawer = useBreakpoint(PHONE_LAYOUT_MAX_WIDTH);
  const { showHoverMetadata, showRepoBranchMetadata, showLlmProfiles, showTagsMetadata } =
    useConversationPanelPreferences();

  // Opening a menu changes openMenuId and so gives a new function, but contextMenuOpen differs
  // only for the rows whose menu opens or closes. The time is handled likewise: a row gets the
  // finished label and not `now`, so it sees a change only when the text changes.
  return useCallback(
    (conversation, { folderId, inPinnedSection = false } = {}) => {
      const { id, updated_at, created_at, launched_agent_profile } = conversation;
      // Comes before the title and the time are worked out, so a broken conversation needs
      // neither.
      if (conversation.broken_reason) {
        return (
          <CorruptedConversationCard
            conversation={conversation}
            onDelete={() => actions.onDelete(id, conversation.title ?? "")}
          />
        );
      }
      const { title, pending } = resolveTitle(id, conversation.title);
      // An empty string falls through to the creation time as well. With neither, the row gets no
      // label.
      const changedAt = updated_at || created_at;
      // A conversation may stand in more than one place, and its id alone would open the menu in
      // all of them. In folder "a", conversation "7" has the menu id "a:7"; outside of folders it
      // is just "7".
      const menuId = folderId === undefined ? id : `${folderId}:${id}`;
      // The name below has three states: undefined while the profiles aren't loaded, null when
      // they are but none has this id, and otherwise the name.
      const profileId = launched_agent_profile?.agent_profile_id;
      return (
        <ConversationListRow
          conversation={conversation}
          displayTitle={title}
          titlePending={pending}
          timestampLabel={changedAt ? formatTimeDelta(changedAt, now) : undefined}
          href={withBackendSelectionParams(`/conversations/${encodePathSegment(id)}`)}
          isActive={id === activeConversationId}
          isPinned={isPinned(conversation)}
          isArchived={isArchived(conversation)}
          explicitlyArchived={isExplicitlyArchived(conversation)}
          contextMenuOpen={menuId === openMenuId}
          contextMenuId={menuId}
          isInMobileDrawer={isInMobileDrawer}
          inPinnedSection={inPinnedSection}
          allowEditTags={allowEditTags}
          showHoverMetadata={showHoverMetadata}
          showRepoBranchMetadata={showRepoBranchMetadata}
          showLlmProfiles={showLlmProfiles}
          showTagsMetadata={showTagsMetadata}
          agentProfileName={
            agentProfiles &&
            (agentProfiles.find((profile) => profile.id === profileId)?.name ?? null)
          }
          actions={actions}
        />
      );
    },
    [
      activeConversationId,
      now,
      openMenuId,
      actions,
      allowEditTags,
      agentProfiles,
      resolveTitle,
      withBackendSelectionParams,
      isInMobileDrawer,
      showHoverMetadata,
      showRepoBranchMetadata,
      showLlmProfiles,
      showTagsMetadata,
    ],
  );
}
