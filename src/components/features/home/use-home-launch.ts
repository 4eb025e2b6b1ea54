/*
 * Turns the composer's text and attachments into a recorded launch and a pending message, then
 * opens the launch's page and starts it in the background. The launch's id ties these together: it
 * is the pending message's conversation id, the last part of the path and the argument of the
 * start. All but the start happens synchronously in `submit`, so the user sees the message before
 * any request is answered. The start itself waits until changes of agent and model have been
 * saved.
 */
import { useQueryClient } from "@tanstack/react-query";
import type { CreateConversationRequest } from "#/api/conversation-service/create-conversation-request.ts";
import { isLlmProfileChosenBeforeStart } from "#/components/blocks/composer/before-start-llm-profile.ts";
import { useStartLaunch } from "#/components/blocks/launch/use-start-launch.ts";
import { EMPTY_AUTOMATION_FORM_SESSION } from "#/constants/automation-form.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useLlmConfigured } from "#/hooks/llm-profiles/use-llm-configured.ts";
import { useLlmProfiles } from "#/hooks/llm-profiles/use-llm-profiles.ts";
import { useIsCreatingConversation } from "#/hooks/use-is-creating-conversation.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useGitlabRelayIntentStore } from "#/stores/gitlab-relay-intent-store.ts";
import { useModelStore } from "#/stores/model-store.ts";
import { hasAttachments } from "#/stores/pending-message.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import type { GitlabRelayChoice } from "#/utils/git/gitlab-relay.ts";
import { whenChoicesAreSaved } from "./when-choices-are-saved.ts";

/**
 * A relay without a repository has nothing to reach and adds no field. For "mock-team/deploy" with
 * access "read" and provider id 7, all three go into `gitlabBroker`; an id of null is left out.
 */
function toRelayRequest(
  relay: GitlabRelayChoice | null,
  repository: CreateConversationRequest["repository"],
): Pick<CreateConversationRequest, "gitlabBroker"> {
  if (!relay || !repository) return {};
  const { access, gitProviderId } = relay;
  return {
    gitlabBroker: {
      project: repository.name,
      access,
      ...(gitProviderId !== null && { gitProviderId }),
    },
  };
}

type HomeLaunchOptions = {
  /** Where the conversation is to work, and what it begins with. */
  place: Pick<CreateConversationRequest, "workingDir" | "workspaceMode" | "repository" | "plugins">;
  /**
   * `check` may tell the user something and change the choice, so it is to be called only for a
   * real attempt to send.
   */
  relay: { choice: GitlabRelayChoice | null; check: () => boolean };
  /** The agent is to help with an automation. */
  isAutomating?: boolean;
  onLaunch: (launchId: string) => void;
};

/** Starts a conversation with what the home page's composer holds, and leads to where it can be watched. */
export function useHomeLaunch({ place, relay, isAutomating = false, onLaunch }: HomeLaunchOptions) {
  const queryClient = useQueryClient();
  const { backend, orgId } = useActiveBackend();
  const { navigate } = useNavigation();
  const start = useStartLaunch();
  const isCreating = useIsCreatingConversation();
  const { isConfigured, isLoading } = useLlmConfigured();
  const profiles = useLlmProfiles().data?.profiles;
  const homeProfile = useModelStore((store) => store.homeLlmProfile);
  // While the model settings still load, sending is allowed; only a known lack of a model forbids
  // it.
  const isDisabled = isCreating || (!isLoading && !isConfigured);

  function submit(text: string): void {
    // Read from the store at the time of the call and not from the render, so a second call right
    // after the first finds the files gone.
    const { images, files, imagesMarkedUploadAsFile, ...composer } =
      useConversationStore.getState();
    const attachments = { images, files, imagesMarkedUploadAsFile };
    const query = text.trim();
    const isWithFiles = hasAttachments(attachments);
    if (!query && !isWithFiles) return;
    // `isDisabled` comes first, so no relay message appears when the start is impossible anyway.
    // The files haven't been cleared yet; only the text needs to be put back.
    if (isDisabled || !relay.check()) {
      if (query) composer.restoreMessageToInputIfEmpty(text);
      return;
    }
    // A profile that isn't in the list, or whose list hasn't loaded, is not sent along.
    const isProfileKnown = profiles?.some(({ name }) => name === homeProfile);
    // The order of the spreads matters: `plugins: undefined` comes after `place` and so removes
    // its plugins when an automation is set up.
    const launchId = useConversationLaunchStore.getState().begin({
      backendId: backend.id,
      orgId,
      message: text,
      ...(relay.choice && { gitlabRelay: relay.choice }),
      ...(isAutomating && { automationSetupDraft: EMPTY_AUTOMATION_FORM_SESSION }),
      request: {
        ...place,
        ...toRelayRequest(relay.choice, place.repository),
        // Files can only follow when there is a conversation, and the text goes with them.
        ...(!isWithFiles && { query }),
        ...(isLlmProfileChosenBeforeStart(backend.id, orgId) && { suppressRouterAtStart: true }),
        ...(homeProfile && isProfileKnown && { llmProfile: homeProfile }),
        ...(isAutomating && { automationSetup: true, plugins: undefined }),
        entryPoint: "home_chat_launcher",
      },
    });
    // Shows the text as typed, while the request carries it trimmed. With files it is marked as
    // waiting, since the request then holds no text at all.
    usePendingMessageStore.getState().enqueuePendingMessage({
      conversationId: launchId,
      text,
      ...attachments,
      mode: "code",
      ...(isWithFiles && { status: "waiting" }),
    });
    composer.clearAllFiles();
    // The launch has its own copy of the relay choice by now; an intent left here could be adopted
    // by the next visit.
    useGitlabRelayIntentStore.getState().clear();
    onLaunch(launchId);
    void navigate(`/conversations/${launchId}`);
    void whenChoicesAreSaved(queryClient).then(() => start(launchId));
  }

  return { submit, isDisabled, isCreating };
}
