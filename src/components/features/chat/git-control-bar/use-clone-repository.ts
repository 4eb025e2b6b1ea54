/*
 * Returns a function that first saves the chosen repository and branch with the conversation, and
 * then asks the agent in a message to clone it. The message waits for the save to succeed, and for
 * a connection that is open at that moment.
 */
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { useUpdateConversationRepository } from "#/hooks/conversations/use-update-conversation-repository.ts";
import { useConnectionState } from "#/hooks/use-connection-state.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { RepositoryChoice } from "#/types/repository-choice.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";

/**
 * Changes the first letter alone: "github" becomes "Github". An empty word stays empty.
 */
const capitalize = (word: string) => word.charAt(0).toUpperCase() + word.slice(1);

/** Gives a running conversation a repository, and has the agent clone it. */
export function useCloneRepository(conversationId: string, send: (text: string) => void) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutate } = useUpdateConversationRepository();
  const connectionState = useConnectionState();
  // The callback below belongs to the render in which the user chose, and would see that render's
  // connection state. The ref gives it the state at the time when the save is done.
  const latestState = useRef(connectionState);
  useEffect(() => {
    latestState.current = connectionState;
  }, [connectionState]);

  return ({ repository, branch }: RepositoryChoice) => {
    const { full_name, git_provider, git_provider_id } = repository;
    const selection = {
      selected_repository: full_name,
      selected_branch: branch.name,
      git_provider,
      git_provider_id: git_provider_id ?? null,
    };
    mutate(
      { conversationId, selection },
      {
        onSuccess() {
          displaySuccessToast(t(I18nKey.CONVERSATION$REPOSITORY_UPDATED));
          // Without a connection the repository stays saved and just the clone message is dropped,
          // so the user sees the success toast and then the error.
          if (latestState.current === "OPEN") {
            send(
              `Clone ${full_name} from ${capitalize(git_provider)} and checkout branch ${branch.name}.`,
            );
          } else displayErrorToast(t(I18nKey.CONVERSATION$CLONE_COMMAND_FAILED_DISCONNECTED));
        },
      },
    );
  };
}
