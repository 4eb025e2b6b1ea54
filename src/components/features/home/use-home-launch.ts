import { useEffect, useRef } from "react";
import toast from "react-hot-toast";
import { useTranslation } from "react-i18next";
import { enqueueStartMessage } from "./enqueue-start-message.ts";
import {
  clearLlmProfileChosenBeforeStart,
  isLlmProfileChosenBeforeStart,
} from "#/components/features/composer/before-start-llm-profile.ts";
import { HOME_PROMPT_DRAFT_KEY } from "#/components/features/composer/use-composer-draft.ts";
import { useNavigation } from "#/context/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import {
  type CreateConversationResult,
  useCreateConversation,
} from "#/hooks/mutation/use-create-conversation.ts";
import { useLlmConfigured } from "#/hooks/query/use-llm-configured.ts";
import { useLlmProfiles } from "#/hooks/query/use-llm-profiles.ts";
import { sendMessageWithAttachments } from "#/hooks/sending/send-message-with-attachments.ts";
import { useIsCreatingConversation } from "#/hooks/use-is-creating-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useModelStore } from "#/stores/model-store.ts";
import { usePendingTaskAttachmentsStore } from "#/stores/pending-task-attachments-store.ts";
import { getApiErrorMessage } from "#/utils/api-error-message.ts";
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser-storage.ts";
import { isTaskConversationId } from "#/utils/conversation-local-storage.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";

/** A start that is over sooner needs no word. */
const TOAST_DELAY_MS = 600;
/** Whatever appears stays long enough to be read. */
const TOAST_MIN_VISIBLE_MS = 700;

/** Returns the function that takes the toast away again. */
function showLateToast(text: string): (isUrgent: boolean) => void {
  let shownAt: number | undefined;
  let id: string | undefined;
  const timer = setTimeout(() => {
    shownAt = Date.now();
    id = toast.loading(text);
  }, TOAST_DELAY_MS);
  return (isUrgent) => {
    clearTimeout(timer);
    if (shownAt === undefined) return;
    const rest = isUrgent ? 0 : shownAt + TOAST_MIN_VISIBLE_MS - Date.now();
    setTimeout(() => toast.dismiss(id), Math.max(0, rest));
  };
}

function forgetHomeDraft(text: string): void {
  if (readBrowserStorage("sessionStorage", HOME_PROMPT_DRAFT_KEY) === text.trim()) {
    writeBrowserStorage("sessionStorage", HOME_PROMPT_DRAFT_KEY, null);
  }
}

/** Tells whether the user still looks at the page, backend and organisation where a start began. */
function useIsStillHere(): () => () => boolean {
  const { backend, orgId } = useActiveBackend();
  const { currentPath } = useNavigation();
  const page = useRef<string | null>(null);
  const key = JSON.stringify([backend.id, orgId, currentPath]);
  useEffect(() => {
    page.current = key;
    return () => {
      page.current = null;
    };
  }, [key]);
  return () => () => page.current === key;
}

type Message = {
  text: string;
  images: readonly File[];
  files: readonly File[];
  imagesMarkedUploadAsFile: readonly string[];
};

/** Starts a conversation with what the home page's composer holds, and opens it. */
export function useHomeLaunch() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const { backend, orgId } = useActiveBackend();
  const isCloud = backend.kind === "cloud";
  const create = useCreateConversation({ disableToast: true });
  const isCreating = useIsCreatingConversation();
  const { isConfigured, isLoading } = useLlmConfigured();
  const profiles = useLlmProfiles();
  const homeProfile = useModelStore((store) => store.homeLlmProfile);
  const rememberPage = useIsStillHere();
  const isInFlight = useRef(false);

  const isLlmMissing = !isLoading && !isConfigured;
  const isBusy = create.isPending || isCreating;

  async function requestConversation({ text, images, files }: Message) {
    const isChosen = isLlmProfileChosenBeforeStart(backend.id, orgId);
    const hasAttachments = images.length + files.length > 0;
    const isKnown = profiles.data?.profiles.some(({ name }) => name === homeProfile);
    const result = await create.mutateAsync({
      ...(!hasAttachments && text && { query: text }),
      ...(isChosen && { suppressRouterAtStart: true }),
      ...(homeProfile && isKnown && { llmProfile: homeProfile }),
      entryPoint: "home_chat_launcher",
    });
    if (isChosen) clearLlmProfileChosenBeforeStart(backend.id, orgId);
    return result;
  }

  /** What could not go with the request itself follows it, now or when the conversation is there. */
  async function sendFirstMessage(
    { conversation_id: conversationId, task_id }: CreateConversationResult,
    message: Message,
  ): Promise<void> {
    const { text, images, files, imagesMarkedUploadAsFile } = message;
    const isTask = isTaskConversationId(conversationId);
    if (images.length + files.length === 0) {
      if (isTask && text) await enqueueStartMessage(conversationId, message);
      return;
    }
    if (!isTask) {
      await sendMessageWithAttachments({ conversationId, ...message, content: text });
      return;
    }
    usePendingTaskAttachmentsStore.getState().setPendingTaskAttachments(task_id, {
      backendId: backend.id,
      orgId,
      content: text,
      images,
      files,
      imagesMarkedUploadAsFile,
    });
    await enqueueStartMessage(conversationId, message);
  }

  async function launch(untrimmed: string): Promise<void> {
    const store = useConversationStore.getState();
    // Copies: leaving the page empties the composer.
    const message: Message = {
      text: untrimmed.trim(),
      images: [...store.images],
      files: [...store.files],
      imagesMarkedUploadAsFile: [...store.imagesMarkedUploadAsFile],
    };
    const isStillHere = rememberPage();
    const { begin, update } = useConversationLaunchStore.getState();
    const launchId = isCloud
      ? begin({
          backendId: backend.id,
          orgId,
          message: untrimmed,
          files: [...message.images, ...message.files],
          attachments: { ...message, content: untrimmed },
        })
      : null;
    const dismissToast = launchId ? () => {} : showLateToast(t(I18nKey.HOME$CREATING_CONVERSATION));
    if (launchId) void navigate(`/conversations/${launchId}`);

    let created: CreateConversationResult | undefined;
    try {
      created = await requestConversation(message);
      dismissToast(false);
      forgetHomeDraft(untrimmed);
      await sendFirstMessage(created, message);
      if (launchId) update(launchId, { targetId: created.conversation_id });
      else if (isStillHere()) void navigate(`/conversations/${created.conversation_id}`);
    } catch (error) {
      dismissToast(true);
      const reason = getApiErrorMessage(error, t(I18nKey.CONVERSATION$ERROR_STARTING_CONVERSATION));
      if (launchId) {
        update(launchId, created ? { targetId: created.conversation_id } : { error: reason });
      }
      if (!isStillHere() || (launchId && !created)) return;
      displayErrorToast(reason);
      if (!created) store.restoreMessageToInputIfEmpty(untrimmed);
    }
  }

  async function submit(text: string): Promise<void> {
    const { images, files, restoreMessageToInputIfEmpty } = useConversationStore.getState();
    const isEmpty = !text.trim() && images.length + files.length === 0;
    if (isEmpty || isInFlight.current) return;
    if (isBusy || isLlmMissing) {
      restoreMessageToInputIfEmpty(text);
      return;
    }
    isInFlight.current = true;
    await launch(text);
    isInFlight.current = false;
  }

  return { submit: (text: string) => void submit(text), isBusy, isLlmMissing };
}
