import type { ContentPart, UserMessage } from "@velquin/agent-server-client";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { connect } from "#/api/connect.ts";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { uploadFilesToConversationWorkspace } from "#/api/upload-files.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { getI18n, i18n, waitForI18n } from "#/i18n/index.ts";
import { isSameConversation } from "#/stores/conversation-aliases.ts";
import { isStartId } from "#/stores/conversation-launch-store.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { getConversationIdFromAddress } from "#/stores/conversation/planning-slice.ts";
import { hasAttachments, type PendingMessage } from "#/stores/pending-message.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { displayRequestErrorToast } from "#/utils/toasts.tsx";
import {
  describeUploadedFiles,
  splitImagesForUpload,
  validateAttachments,
} from "#/utils/conversations/attachments.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { readFileAsDataUrl } from "#/utils/data/read-file-as-data-url.ts";
import { clearConfirmedDraft } from "#/utils/conversations/conversation-local-storage.ts";
import { findPlannerConversationId } from "#/utils/conversations/plan-file.ts";

/** The connection of the open conversation. */
export type SendMessage = (message: UserMessage, mode: PendingMessage["mode"]) => Promise<unknown>;

/** By then whoever has no history gets none, as when its file is broken. */
const HISTORY_PATIENCE_MS = 10_000;

const find = (id: string): PendingMessage | undefined =>
  usePendingMessageStore.getState().pendingMessages.find((message) => message.id === id);

const isOpen = (conversationId: string): boolean =>
  isSameConversation(useEventStore.getState().loadedConversationId ?? "", conversationId);

/** What fails where the message wasn't written. */
function connectToOrigin({ backendId, orgId }: PendingMessage) {
  // Another address or key of the same backend does no harm before anything has begun.
  const { backend } = getActiveBackend();
  const { sendMessage, batchGetAppConversations } = AgentServerConversationService;
  return connect(
    { backend: { ...backend, id: backendId }, orgId },
    { sendMessage, batchGetAppConversations, uploadFilesToConversationWorkspace },
  );
}

type Origin = ReturnType<typeof connectToOrigin>;

/** Uploads what goes with the message. Rather no message than one that lacks a file. */
async function prepare(message: PendingMessage, origin: Origin) {
  const { conversationId, text, images, files, imagesMarkedUploadAsFile } = message;
  const { imagesToEmbed, imagesAsFiles } = splitImagesForUpload(images, imagesMarkedUploadAsFile);
  const uploads = [...files, ...imagesAsFiles];
  const validation = validateAttachments([...imagesToEmbed, ...uploads]);
  if (!validation.isValid) throw new Error(`Error: ${validation.errorMessage}`);

  const imageUrls = await Promise.all(imagesToEmbed.map(readFileAsDataUrl));
  const { uploaded_files: fileUrls, skipped_files } =
    await origin.uploadFilesToConversationWorkspace(conversationId, uploads);
  const reasons = new Set(skipped_files.map(({ reason }) => reason));
  if (reasons.size > 0) throw new Error([...reasons].join("\n"));
  // The list of files is written in the user's language.
  await waitForI18n(getI18n());
  return { imageUrls, fileUrls, content: describeUploadedFiles(text, fileUrls, i18n.t) };
}

/** Without the history, an older message of the same text would pass for this one's echo. */
async function waitForHistory(conversationId: string): Promise<void> {
  const isLoading = ({ events, historyPagination } = useEventStore.getState()) =>
    isOpen(conversationId) && !historyPagination && events.length === 0;
  if (!isLoading()) return;
  await new Promise<void>((resolve) => {
    const timer = setTimeout(finish, HISTORY_PATIENCE_MS);
    const unsubscribe = useEventStore.subscribe((state) => {
      if (!isLoading(state)) finish();
    });
    function finish() {
      clearTimeout(timer);
      unsubscribe();
      resolve();
    }
  });
}

function toUserMessage({ content: text, imageUrls }: PendingMessage): UserMessage {
  const content: ContentPart[] = [];
  if (text) content.push({ type: "text", text });
  if (imageUrls.length > 0) content.push({ type: "image", image_urls: [...imageUrls] });
  return { role: "user", content };
}

/** The planning agent has a conversation of its own. */
async function findAgentId(
  { conversationId, mode }: PendingMessage,
  origin: Origin,
): Promise<string> {
  if (mode === "code") return conversationId;
  const stored = getStoredConversationMetadata(conversationId)?.local_planning_conversation_id;
  if (stored) return stored;
  const [record] = await origin.batchGetAppConversations([conversationId]);
  const ids = record?.sub_conversation_ids ?? [];
  // On an agent server, tasks of the agent are among them.
  const plannerId = offers(getActiveBackend().backend, "sandboxes")
    ? ids[0]
    : findPlannerConversationId(await origin.batchGetAppConversations(ids), conversationId);
  if (!plannerId) throw new Error("Planning conversation is not ready yet");
  return plannerId;
}

async function handOver(message: PendingMessage, origin: Origin, send?: SendMessage) {
  const userMessage = toUserMessage(message);
  if (send && isOpen(message.conversationId)) {
    await send(userMessage, message.mode);
    return;
  }
  await origin.sendMessage(await findAgentId(message, origin), userMessage);
}

async function deliver(id: string, send?: SendMessage): Promise<boolean> {
  const message = find(id);
  if (!message || isStartId(message.conversationId)) return false;
  if (message.status !== "waiting" && message.status !== "error") return false;
  const { conversationId } = message;
  const origin = connectToOrigin(message);
  const failure = i18n.t(I18nKey.CHAT_INTERFACE$FAILED_TO_SEND_MESSAGE);

  const isPrepared = message.status === "error" || !hasAttachments(message);
  let content: Awaited<ReturnType<typeof prepare>> | undefined;
  try {
    content = isPrepared ? undefined : await prepare(message, origin);
  } catch (error) {
    displayRequestErrorToast(error, failure);
    usePendingMessageStore.getState().returnPendingMessage(id, failure);
    return false;
  }
  await waitForHistory(conversationId);
  // The user may have taken it back.
  if (find(id)?.status !== message.status) return false;

  const { markPendingMessageSending, markPendingMessageError, removePendingMessage } =
    usePendingMessageStore.getState();
  markPendingMessageSending(id, content);
  try {
    await handOver({ ...message, ...content }, origin, send);
  } catch (error) {
    markPendingMessageError(id, getRequestErrorMessage(error, failure));
    // Its connection tells in the conversation itself, as long as the user is there.
    const isThere = isSameConversation(getConversationIdFromAddress(), conversationId);
    if (!send || !isThere) displayRequestErrorToast(error, failure);
    return false;
  }
  if (!isOpen(conversationId)) {
    // Nobody is there to see its echo.
    removePendingMessage(id);
    clearConfirmedDraft(conversationId, message);
  }
  return true;
}

const deliveries = new Map<string, Promise<boolean>>();

/**
 * Takes a pending message through all that is left until the agent has it, and tells whether it has.
 * It can be called at any moment and any number of times: what has been sent is not sent again. With
 * `send` the message takes the open conversation's connection, as long as that one is open.
 */
export function sendMessageWithAttachments(id: string, send?: SendMessage): Promise<boolean> {
  const running = deliveries.get(id);
  if (running) return running;
  const started = deliver(id, send).finally(() => deliveries.delete(id));
  deliveries.set(id, started);
  return started;
}
