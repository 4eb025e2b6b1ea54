import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { isActiveEnvironment } from "#/api/conversation-service/assert-active-environment.ts";
import {
  clearLlmProfileChosenBeforeStart,
  isLlmProfileChosenBeforeStart,
} from "#/components/blocks/composer/before-start-llm-profile.ts";
import { HOME_PROMPT_DRAFT_KEY } from "#/components/blocks/composer/use-composer-draft.ts";
import { useNavigation } from "#/context/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useCreateConversation } from "#/hooks/conversations/use-create-conversation.ts";
import { useLlmConfigured } from "#/hooks/llm-profiles/use-llm-configured.ts";
import { useLlmProfiles } from "#/hooks/llm-profiles/use-llm-profiles.ts";
import { useIsCreatingConversation } from "#/hooks/use-is-creating-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useModelStore } from "#/stores/model-store.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { displayErrorToast } from "#/utils/browser/toasts.tsx";
import { showLateToast } from "./late-toast.ts";
import { type FirstMessage, hasAttachments, sendFirstMessage } from "./send-first-message.ts";

/** What the user has typed for another conversation since then stays. */
function forgetDraft(text: string): void {
  if (readBrowserStorage("sessionStorage", HOME_PROMPT_DRAFT_KEY) === text) {
    writeBrowserStorage("sessionStorage", HOME_PROMPT_DRAFT_KEY, null);
  }
}

/** Whether the user is still on the page and the backend where a start began. */
function useIsStillHere(): () => boolean {
  const active = useActiveBackend();
  const { currentPath, getCurrentPath } = useNavigation();
  return () => isActiveEnvironment(active) && getCurrentPath?.() === currentPath;
}

/** Makes a conversation of a message, and gives its id once the message is on its way there. */
function useStart() {
  const active = useActiveBackend();
  const create = useCreateConversation({ disableToast: true });
  const profiles = useLlmProfiles().data?.profiles;
  const homeProfile = useModelStore((store) => store.homeLlmProfile);

  return async (message: FirstMessage, onCreated?: () => void): Promise<string> => {
    const { backend, orgId } = active;
    const isProfileChosen = isLlmProfileChosenBeforeStart(backend.id, orgId);
    const isProfileKnown = profiles?.some(({ name }) => name === homeProfile);
    const created = await create.mutateAsync({
      ...(message.content && !hasAttachments(message) && { query: message.content }),
      ...(isProfileChosen && { suppressRouterAtStart: true }),
      ...(homeProfile && isProfileKnown && { llmProfile: homeProfile }),
      entryPoint: "home_chat_launcher",
    });
    onCreated?.();
    if (isProfileChosen) clearLlmProfileChosenBeforeStart(backend.id, orgId);
    forgetDraft(message.content);
    await sendFirstMessage(created, message, active);
    return created.conversation_id;
  };
}

/** Starts a conversation with what the home page's composer holds, and opens it. */
export function useHomeLaunch() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend, orgId } = useActiveBackend();
  const { navigate } = useNavigation();
  const isStillHere = useIsStillHere();
  const start = useStart();
  const isCreating = useIsCreatingConversation();
  const { isConfigured, isLoading } = useLlmConfigured();
  const [isStarting, setIsStarting] = useState(false);
  // The state tells only from the next rendering on.
  const isInFlight = useRef(false);

  const isDisabled = isStarting || isCreating || (!isLoading && !isConfigured);
  const open = (conversationId: string) =>
    void navigate(`/conversations/${encodePathSegment(conversationId)}`);
  const describe = (error: unknown) =>
    getRequestErrorMessage(error, t(I18nKey.CONVERSATION$ERROR_STARTING_CONVERSATION));

  async function startHere(message: FirstMessage, text: string): Promise<void> {
    const dismissToast = showLateToast(t(I18nKey.HOME$CREATING_CONVERSATION));
    try {
      const conversationId = await start(message, dismissToast);
      if (isStillHere()) open(conversationId);
    } catch (error) {
      dismissToast({ isUrgent: true });
      if (!isStillHere()) return;
      displayErrorToast(describe(error));
      useConversationStore.getState().restoreMessageToInputIfEmpty(text);
    }
  }

  /** A cloud takes its time, so the user sees at once how the start goes. */
  async function startOnCloud(message: FirstMessage, text: string): Promise<void> {
    const { begin, update } = useConversationLaunchStore.getState();
    const launchId = begin({
      backendId: backend.id,
      orgId,
      message: text,
      files: [...message.images, ...message.files],
      attachments: { ...message, content: text },
    });
    useConversationStore.getState().clearAllFiles();
    open(launchId);
    try {
      update(launchId, { targetId: await start(message) });
    } catch (error) {
      update(launchId, { error: describe(error) });
    }
  }

  async function submit(text: string): Promise<void> {
    const { images, files, imagesMarkedUploadAsFile, restoreMessageToInputIfEmpty } =
      useConversationStore.getState();
    const message = { content: text.trim(), images, files, imagesMarkedUploadAsFile };
    if (!message.content && !hasAttachments(message)) return;
    if (isInFlight.current || isDisabled) {
      if (message.content) restoreMessageToInputIfEmpty(text);
      return;
    }
    isInFlight.current = true;
    setIsStarting(true);
    await (backend.kind === "cloud" ? startOnCloud : startHere)(message, text);
    isInFlight.current = false;
    setIsStarting(false);
  }

  return { submit: (text: string) => void submit(text), isDisabled };
}
