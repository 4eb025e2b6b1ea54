/*
 * Turns one conversation of the list into a card with a preview that opens on hover. The list
 * hands over plain values and one shared set of actions; the row binds these to its own
 * conversation and leaves out those that don't apply at the moment, which is how the card learns
 * what to offer. The row keeps no state of its own, so an open menu is reported to the list and
 * comes back as contextMenuOpen. Because the row is memoized, the list must pass a new
 * conversation object when one changes and the same object when it doesn't.
 */
import { memo, type MouseEvent } from "react";
import { Tooltip } from "#/components/shared/tooltip.tsx";
import { usePrefetchConversation } from "#/hooks/conversations/use-prefetch-conversation.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { isSandboxMissing, isSandboxUnavailable } from "#/utils/conversations/sandbox-status.ts";
import type { ProjectAction, SandboxWorkspaceChoice } from "../types.ts";
import { ConversationCardPreview } from "./conversation-card-preview.tsx";
import { ConversationCard } from "./conversation-card.tsx";
import { getShownFolder } from "./get-shown-folder.ts";

/**
 * Long enough that moving the pointer across the list doesn't open one preview after another.
 */
const PREVIEW_DELAY_MS = 1000;
const PREVIEW_CLOSE_DELAY_MS = 100;

/** The same functions for all rows and for as long as the list is shown, so that a row is only drawn anew when it changes. */
export type ConversationRowActions = {
  onDelete: (conversationId: string, title: string) => void;
  onArchive: (conversationId: string, title: string) => void;
  onUnarchive: (conversation: AppConversation) => void;
  onStop: (conversationId: string) => void;
  onNewConversationInSandbox: (
    sandboxId: string,
    conversationId: string,
    choice: SandboxWorkspaceChoice,
  ) => void;
  onEditTags: (conversationId: string) => void;
  onChangeTitle: (conversationId: string, title: string) => void;
  onTogglePin: (conversation: AppConversation) => void;
  /** The id of the row whose menu opens, or null. */
  onOpenMenu: (contextMenuId: string | null) => void;
  /**
   * Called while the row is drawn, so it has to be free of side effects that matter, and its
   * answer is only as fresh as the last drawing. If the answer depends on other data, the actions
   * object has to change along with it.
   */
  getProjectAction?: (conversation: AppConversation) => ProjectAction | null;
};

export type ConversationListRowProps = {
  conversation: AppConversation;
  displayTitle: string;
  titlePending: boolean;
  timestampLabel?: string;
  href: string;
  isActive: boolean;
  isPinned: boolean;
  isArchived: boolean;
  explicitlyArchived: boolean;
  contextMenuOpen: boolean;
  /**
   * What the row reports when its menu opens; closing reports null. It is kept apart from the
   * conversation's id, so the list may choose another value for it.
   */
  contextMenuId: string;
  isInMobileDrawer: boolean;
  inPinnedSection: boolean;
  allowEditTags: boolean;
  showHoverMetadata: boolean;
  showRepoBranchMetadata: boolean;
  showLlmProfiles: boolean;
  showTagsMetadata: boolean;
  /** Missing while the profiles load, null when there is no such profile. */
  agentProfileName?: string | null;
  actions: ConversationRowActions;
};

/** Whether the click stays in this page; the browser opens all others elsewhere. */
function opensHere(event: MouseEvent): boolean {
  // With any of these keys a browser opens a tab or window, or saves the target, and this page
  // stays as it is. A plain left click gives true; the same click with Ctrl, or one with the
  // middle button, which is button 1, gives false.
  const hasModifier = event.metaKey || event.ctrlKey || event.altKey || event.shiftKey;
  return !event.defaultPrevented && event.button === 0 && !hasModifier;
}

/** Drawn anew only when something of its own changes: lists are long, and one conversation runs often. */
export const ConversationListRow = memo(function ConversationListRow({
  conversation,
  displayTitle,
  titlePending,
  timestampLabel,
  href,
  isActive,
  isPinned,
  isArchived,
  explicitlyArchived,
  contextMenuOpen,
  contextMenuId,
  isInMobileDrawer,
  inPinnedSection,
  allowEditTags,
  showHoverMetadata,
  showRepoBranchMetadata,
  showLlmProfiles,
  showTagsMetadata,
  agentProfileName,
  actions,
}: ConversationListRowProps) {
  const prefetchConversation = usePrefetchConversation();
  const { id, sandbox_id, sandbox_status } = conversation;
  // Unarchiving is offered only for a conversation that was archived on purpose and whose sandbox
  // still exists. One that merely counts as archived because its sandbox is missing doesn't get
  // the action.
  const canUnarchive = explicitlyArchived && !isSandboxMissing(sandbox_status);
  // Archived rows don't ask at all. The result may be null or undefined, and both reach the card
  // as undefined, which its menu takes as no action.
  const projectAction = isArchived ? null : actions.getProjectAction?.(conversation);
  // The preview is switched off while the menu is open, so that the two don't cover each other.
  // The plain div inside gives the tooltip a single DOM element around the card. The functions
  // made below are new on each drawing, which does no harm to the memo, as it compares only the
  // props that come into the row.
  return (
    <Tooltip
      isDisabled={!showHoverMetadata || contextMenuOpen}
      delay={PREVIEW_DELAY_MS}
      closeDelay={PREVIEW_CLOSE_DELAY_MS}
      placement={isInMobileDrawer ? "bottom-start" : "right-start"}
      offset={isInMobileDrawer ? 4 : 20}
      className="border-border-subtle bg-tertiary text-foreground w-70 rounded-lg border p-3 text-xs shadow-lg"
      content={
        <ConversationCardPreview
          conversation={conversation}
          title={displayTitle}
          titlePending={titlePending}
          isArchived={isArchived}
          agentProfileName={agentProfileName}
        />
      }
    >
      <div>
        <ConversationCard
          link={{
            to: href,
            // Starts loading the conversation as soon as the click is certain to stay in this
            // page, and doesn't wait for it, so the link is not held up. A click that opens a new
            // tab would gain nothing from data loaded here.
            onClick: (event) => {
              if (opensHere(event)) void prefetchConversation(id);
            },
          }}
          conversationId={id}
          title={displayTitle}
          titlePending={titlePending}
          timestampLabel={timestampLabel}
          executionStatus={conversation.execution_status}
          sandboxStatus={sandbox_status}
          isArchived={isArchived}
          selectedRepository={conversation}
          workspaceWorkingDir={getShownFolder(conversation)}
          lastUpdatedAt={conversation.updated_at}
          createdAt={conversation.created_at}
          showRepositoryMetadata={showRepoBranchMetadata}
          showLlmProfiles={showLlmProfiles}
          llmModel={conversation.llm_model}
          agentKind={conversation.agent_kind}
          acpServer={conversation.acp_server}
          acpModels={conversation.acp_available_models}
          tags={conversation.tags}
          showTags={showTagsMetadata}
          isActive={isActive}
          isPinned={isPinned}
          alwaysShowPinIcon={isPinned && !inPinnedSection}
          contextMenuOpen={contextMenuOpen}
          onContextMenuToggle={(isOpen) => actions.onOpenMenu(isOpen ? contextMenuId : null)}
          onTogglePin={() => actions.onTogglePin(conversation)}
          onDelete={() => actions.onDelete(id, displayTitle)}
          onArchive={isArchived ? undefined : () => actions.onArchive(id, displayTitle)}
          onUnarchive={canUnarchive ? () => actions.onUnarchive(conversation) : undefined}
          onStop={() => actions.onStop(id)}
          onNewConversationInSandbox={
            sandbox_id && !isSandboxUnavailable(sandbox_status)
              ? (choice) => actions.onNewConversationInSandbox(sandbox_id, id, choice)
              : undefined
          }
          onEditTags={allowEditTags ? () => actions.onEditTags(id) : undefined}
          onChangeTitle={(title) => actions.onChangeTitle(id, title)}
          turnIntoProject={projectAction ?? undefined}
        />
      </div>
    </Tooltip>
  );
});
