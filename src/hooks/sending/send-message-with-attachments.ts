import type { ContentPart } from "@velquin/agent-server-client";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { bindToEnvironment } from "#/api/bind-to-environment.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { uploadFilesToConversationWorkspace } from "#/api/upload-files.ts";
import { i18n } from "#/i18n/index.ts";
import {
  describeUploadedFiles,
  readFileAsDataUrl,
  splitImagesForUpload,
  validateAttachments,
} from "#/utils/conversations/attachments.ts";
import { displayErrorToast } from "#/utils/browser/toasts.tsx";

type MessageWithAttachments = {
  conversationId: string;
  /** What the user typed. */
  content: string;
  images: readonly File[];
  files: readonly File[];
  /** The names of images that the agent gets as files of its workspace. */
  imagesMarkedUploadAsFile: readonly string[];
  /** Rather no message than one that lacks a file. */
  mustHaveAll?: boolean;
};

export type SentMessageWithAttachments = {
  /** What the user typed. */
  text: string;
  /** What the agent got. */
  content: string;
  imageUrls: string[];
  fileUrls: string[];
  timestamp: string;
};

/** Sends to a conversation that need not be open. */
export async function sendMessageWithAttachments({
  conversationId,
  content: text,
  images,
  files,
  imagesMarkedUploadAsFile,
  mustHaveAll = false,
}: MessageWithAttachments): Promise<SentMessageWithAttachments> {
  const inEnvironment = bindToEnvironment(getActiveBackend());
  const timestamp = new Date().toISOString();
  const { imagesToEmbed, imagesAsFiles } = splitImagesForUpload(images, imagesMarkedUploadAsFile);
  const uploads = [...files, ...imagesAsFiles];
  const validation = validateAttachments([...imagesToEmbed, ...uploads]);
  if (!validation.isValid) throw new Error(validation.errorMessage);

  const imageUrls = await Promise.all(imagesToEmbed.map(readFileAsDataUrl));
  const { uploaded_files: fileUrls, skipped_files } = await inEnvironment(() =>
    uploadFilesToConversationWorkspace(conversationId, uploads),
  );
  const reasons = skipped_files.map(({ reason }) => reason);
  const content = describeUploadedFiles(text, fileUrls, i18n.t);
  const isEmpty = !content && imageUrls.length === 0;
  if (reasons.length > 0 && (mustHaveAll || isEmpty)) throw new Error(reasons.join("\n"));
  reasons.forEach(displayErrorToast);

  const parts: ContentPart[] = [];
  if (content) parts.push({ type: "text", text: content });
  if (imageUrls.length > 0) parts.push({ type: "image", image_urls: imageUrls });
  await inEnvironment(() =>
    AgentServerConversationService.sendMessage(conversationId, { role: "user", content: parts }),
  );
  return { text, content, imageUrls, fileUrls, timestamp };
}
