/*
 * Lists the agent profiles to choose from and carries out the choice. Without a conversation the
 * chosen profile is activated. From within one, a new conversation is opened with that profile, in
 * the same repository or workspace as far as the record tells, and the unsent draft moves there.
 * The busy state is read from mutation keys, so activations and creations begun by other
 * components count too.
 */
import { useIsMutating } from "@tanstack/react-query";
import type { AgentProfileSummary } from "@velquin/agent-server-client";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import type { CreateConversationRequest } from "#/api/conversation-service/create-conversation-request.ts";
import { useActivateAgentProfile } from "#/hooks/agent-profiles/use-activate-agent-profile.ts";
import { useAgentProfiles } from "#/hooks/agent-profiles/use-agent-profiles.ts";
import { useAgentProfilesAvailable } from "#/hooks/agent-profiles/use-agent-profiles-available.ts";
import { useIsProjectAgentProfile } from "#/hooks/agent-profiles/use-is-project-agent-profile.ts";
import { beginDraft } from "#/hooks/conversations/begin-draft.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { CREATE_CONVERSATION_MUTATION_KEY } from "#/hooks/launch/use-create-conversation.ts";
import { useOpenNewConversation } from "#/hooks/launch/use-open-new-conversation.ts";
import { ACTIVATE_AGENT_PROFILE_MUTATION_KEY } from "#/hooks/query-keys.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { isStartId } from "#/stores/conversation-launch-store.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import {
  getConversationState,
  setConversationState,
} from "#/utils/conversations/conversation-local-storage.ts";

/** Where the conversation works, for another one that is to work there too. */
function getPlaceOf({
  id,
  selected_repository,
  selected_branch,
  git_provider,
  selected_workspace,
}: AppConversation): Partial<CreateConversationRequest> {
  // There may be nothing stored for the conversation; mode and plugins are then undefined, and the
  // spreads below leave them out.
  const { workspace_mode, plugins } = getStoredConversationMetadata(id) ?? {};
  // Each part is added only if it has a value, so that no empty keys get into the request. A
  // workspace without a stored mode counts as "local_repo"; without a workspace,
  // "docker_container" is the one mode that is passed on.
  return {
    ...(selected_repository && {
      repository: {
        name: selected_repository,
        gitProvider: git_provider ?? "github",
        ...(selected_branch && { branch: selected_branch }),
      },
    }),
    ...(selected_workspace
      ? { workingDir: selected_workspace, workspaceMode: workspace_mode ?? "local_repo" }
      : workspace_mode === "docker_container" && { workspaceMode: workspace_mode }),
    ...(plugins?.length && {
      plugins: plugins.map(({ source, ref, repo_path }) => ({
        source,
        ...(ref && { ref }),
        ...(repo_path && { repo_path }),
      })),
    }),
  };
}

/** The task that somebody chooses another agent for goes with them. */
function moveDraft(from: string, to: string): void {
  const { draftMessage } = getConversationState(from);
  if (!draftMessage) return;
  // The new conversation gets the text before the old one loses it: if this call throws, the draft
  // is still where it was.
  beginDraft(to, draftMessage);
  setConversationState(from, { draftMessage: null });
}

/** Which agent runs: the one that is active, or that of the open conversation. */
export function useAgentProfilePicker() {
  const { conversationId } = useOptionalConversationId();
  // While a conversation is being launched the route holds a start id, and no profile can be
  // chosen.
  const isStarting = conversationId !== null && isStartId(conversationId);
  const { data: record, isLoading: isRecordLoading } = useConversationRecord();
  const isAvailable = useAgentProfilesAvailable();
  const { data: list, isLoading: isListLoading } = useAgentProfiles({ enabled: isAvailable });
  const isOfProject = useIsProjectAgentProfile();
  const activate = useActivateAgentProfile();
  const openNewConversation = useOpenNewConversation();
  const activations = useIsMutating({ mutationKey: ACTIVATE_AGENT_PROFILE_MUTATION_KEY });
  const creations = useIsMutating({ mutationKey: CREATE_CONVERSATION_MUTATION_KEY });

  const profiles = list?.profiles ?? [];
  const launchedId = conversationId && record?.launched_agent_profile?.agent_profile_id;
  // The active profile stands in while the record loads and when it names no launched profile. The
  // `||` matters, as `launchedId` may be an empty string or undefined as well as null.
  const currentProfileId = launchedId || (list?.active_agent_profile_id ?? null);

  function selectProfile({ id }: AgentProfileSummary): void {
    // Without the last test, choosing the current agent inside a conversation would open a second
    // conversation with the same one.
    if (isStarting || !id || id === currentProfileId) return;
    if (!conversationId) {
      activate.mutate(id);
      return;
    }
    // The draft is moved in the callback because the id it moves to is known only there.
    void openNewConversation(
      {
        agentProfileId: id,
        entryPoint: "blank_conversation_profile_picker",
        ...(record && getPlaceOf(record)),
      },
      (newId) => moveDraft(conversationId, newId),
    );
  }

  // The name is looked up in the full list, not in the filtered one, so a project's own profile is
  // still named when it is the current one, though it isn't offered.
  return {
    profiles: profiles.filter((profile) => !isOfProject(profile)),
    currentProfileId,
    currentProfileName: profiles.find(({ id }) => id === currentProfileId)?.name ?? null,
    isInConversation: conversationId !== null,
    isLoading:
      isStarting || (isAvailable && isListLoading) || (conversationId !== null && isRecordLoading),
    isSwitching: isStarting || activations + creations > 0,
    isAvailable,
    selectProfile,
  };
}

export type AgentProfilePickerState = ReturnType<typeof useAgentProfilePicker>;
