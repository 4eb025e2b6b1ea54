/*
 * Shows the repository or folder of a conversation, its branch, and buttons that ask the agent for
 * common git work. The place comes from `useConversationRepository` and from the folder stored for
 * the conversation; with neither a place nor a branch, an empty room is rendered instead. Unless
 * the backend is local, the repository button opens a dialog, and the choice made there goes
 * through `useCloneRepository`. That hook and the prompt buttons both end in `onSuggestionsClick`,
 * so the agent gets each request as a message of the user.
 */
import { useState } from "react";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { GitControlBarBranchButton } from "#/components/blocks/git/git-control-bar-branch-button.tsx";
import { GitControlBarRepoButton } from "#/components/blocks/git/git-control-bar-repo-button.tsx";
import { HorizontalScrollFade } from "#/components/shared/horizontal-scroll-fade.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationWebSocket } from "#/contexts/conversation-websocket/conversation-websocket-context.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useConversationRepository } from "#/hooks/git/use-conversation-repository.ts";
import { useGitProviderOptions } from "#/hooks/git/use-git-provider-options.ts";
import { getPathBasename } from "#/utils/conversations/workspace-paths.ts";
import { GitControlBarRoom } from "./git-control-bar-room.tsx";
import { GitPromptButtons } from "./git-prompt-buttons.tsx";
import { useCloneRepository } from "./use-clone-repository.ts";

/**
 * The dynamic import keeps the dialog's code out of this module, as many conversations never open
 * it.
 */
const OpenRepositoryDialog = createLaterComponent(
  async () =>
    (await import("#/components/blocks/git/open-repository-dialog.tsx")).OpenRepositoryDialog,
);

type GitControlBarProps = {
  conversationId: string;
  /** Nothing can be sent. */
  disabled: boolean;
  /** Sends the text as the user's next message. */
  onSuggestionsClick: (prompt: string) => void;
};

/** Where the open conversation works, and what the agent is usually asked to do with it. */
export function GitControlBar({
  conversationId,
  disabled,
  onSuggestionsClick,
}: GitControlBarProps) {
  const isLocal = useActiveBackend().backend.kind === "local";
  const { data: record } = useConversationRecord();
  const socket = useConversationWebSocket();
  // On a backend that isn't local, the prompt buttons stay disabled while there is no git account.
  // A local one is not held to this.
  const { options: accounts } = useGitProviderOptions();
  const { repository, provider, branch, host, isKnown } = useConversationRepository();
  const cloneRepository = useCloneRepository(conversationId, onSuggestionsClick);
  // The dialog is mounted only while this is true, so each opening starts with fresh state.
  const [isChoosing, setIsChoosing] = useState(false);

  const folder = getStoredConversationMetadata(conversationId)?.selected_workspace;
  // A missing or empty folder becomes null, and doesn't count as a place.
  const workspaceName = folder ? getPathBasename(folder) : null;
  // Needs the record, an open socket and a loaded history. A missing socket fails the comparison
  // with "OPEN", so `isLoadingHistory` is never read from nothing.
  const isReady =
    !disabled && Boolean(record) && socket?.connectionState === "OPEN" && !socket.isLoadingHistory;
  // On a backend that isn't local, knowing that there is no repository is enough: the button must
  // be there for the user to choose one. A local backend needs a repository or a folder, since its
  // button opens nothing.
  const hasPlace = (!isLocal && isKnown) || Boolean(repository || workspaceName);
  // All hooks have to be called above this return. No folder is left to report here, so the room
  // goes by the backend alone: a cloud one keeps the height, others get nothing.
  if (!hasPlace && !branch) return <GitControlBarRoom hasFolder={false} />;

  return (
    <HorizontalScrollFade
      draggable
      scrollTestId="git-control-bar"
      scrollClassName="flex items-center gap-1 px-2"
    >
      {hasPlace && (
        <GitControlBarRepoButton
          selectedRepository={repository}
          gitProvider={provider}
          workspaceName={workspaceName}
          workspacePath={folder ?? null}
          providerHost={host}
          disabled={!isReady}
          {...(!isLocal && { onClick: () => setIsChoosing(true) })}
        />
      )}
      {branch && (
        <GitControlBarBranchButton
          selectedBranch={branch}
          selectedRepository={repository}
          gitProvider={provider}
          providerHost={host}
        />
      )}
      {repository && provider && (
        <GitPromptButtons
          provider={provider}
          disabled={!isReady || (!isLocal && accounts.length === 0)}
          onSuggestionsClick={onSuggestionsClick}
        />
      )}
      {isChoosing && (
        <OpenRepositoryDialog
          isOpen
          onClose={() => setIsChoosing(false)}
          onConfirm={cloneRepository}
          launchAccount={{
            provider: provider ?? "github",
            gitProviderId: record?.git_provider_id ?? null,
          }}
        />
      )}
    </HorizontalScrollFade>
  );
}
