import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import type { ConversationMode } from "#/utils/conversations/conversation-local-storage.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";
import { isSameConversation } from "./conversation-aliases.ts";

/** What goes with a message, as the user attached it. */
export type ComposerAttachments = {
  readonly images: readonly File[];
  readonly files: readonly File[];
  /** The names of images that the agent gets as files of its workspace. */
  readonly imagesMarkedUploadAsFile: readonly string[];
};

type Progress =
  /** Nothing has gone out yet: its conversation has to start, or its files are being uploaded. */
  | { readonly status: "waiting" }
  /** It was handed over, and is to come back as an event of the conversation. */
  | { readonly status: "sending" }
  | { readonly status: "error"; readonly errorMessage: string }
  /** The composer of its conversation takes it back as soon as the user is there. */
  | { readonly status: "returned"; readonly errorMessage?: string };

/** A message of the user, from the moment when they send it until the conversation shows it. */
export type PendingMessage = ComposerAttachments & {
  readonly id: string;
  /** That of the start while the conversation is being started. */
  readonly conversationId: string;
  /** Which of the conversation's two agents it is for. */
  readonly mode: ConversationMode;
  /** Where it was written, and alone can be sent. */
  readonly backendId: string;
  readonly orgId: string | null;
  /** What the user typed. */
  readonly text: string;
  /** What is sent: the text, and a list of the files that go with it. */
  readonly content: string;
  readonly imageUrls: readonly string[];
  readonly fileUrls: readonly string[];
  readonly timestamp: string;
  /** Of the composer's draft that the message was made of. */
  readonly draftRevision?: string | null;
  /** Only a later event can be its echo. By the server's clock. */
  readonly afterTimestamp?: number;
  readonly isStartTaskMessage?: boolean;
} & Progress;

export const hasAttachments = ({ images, files }: ComposerAttachments): boolean =>
  images.length + files.length > 0;

/** Not a number for an event without a time, as old histories have them. */
export const getEventTime = ({ timestamp }: Pick<ConversationEvent, "timestamp">) =>
  parseServerTimestamp(timestamp || "").getTime();

/**
 * The message that an event shows to have arrived. Two messages may have the same text, and their
 * events may come in any order: an event is given to the message that was sent last before it, since
 * the earlier one can still take an earlier event.
 */
export function findEchoed(
  messages: readonly PendingMessage[],
  conversationId: string,
  text: string,
  event: Pick<ConversationEvent, "timestamp">,
): PendingMessage | undefined {
  const eventTime = getEventTime(event);
  const candidates = messages.filter(
    ({ content, afterTimestamp, ...message }) =>
      message.status !== "waiting" &&
      isSameConversation(conversationId, message.conversationId) &&
      (afterTimestamp === undefined || afterTimestamp < eventTime) &&
      content.trim() === text.trim(),
  );
  // A late event also shows that what was taken for a failure was none.
  const sending = candidates.filter(({ status }) => status === "sending");
  return (sending.length > 0 ? sending : candidates).toSorted(
    (one, other) => (other.afterTimestamp ?? 0) - (one.afterTimestamp ?? 0),
  )[0];
}

/** Whether the composer of that conversation is to take the message back, as seen from a backend. */
export const isReturnedIn =
  (conversationId: string, { backend, orgId }: ActiveBackend) =>
  (message: PendingMessage): boolean =>
    message.status === "returned" &&
    isSameConversation(conversationId, message.conversationId) &&
    message.backendId === backend.id &&
    message.orgId === orgId;
