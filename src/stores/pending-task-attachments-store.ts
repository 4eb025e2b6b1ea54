import { create } from "zustand";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";

/** The first message of a conversation that a cloud is still starting, with its attachments. */
export type PendingTaskAttachments = {
  /** Where the start was made. */
  readonly backendId?: string;
  readonly orgId: string | null;
  readonly content: string;
  readonly images: readonly File[];
  readonly files: readonly File[];
  /** The names of images that the agent gets as files of its workspace. */
  readonly imagesMarkedUploadAsFile: readonly string[];
  /** Set when there is one, and the message is on its way. */
  readonly conversationId?: string;
  /** Why the start's progress is not known at the moment. */
  readonly readError?: string;
  /** Why the message was not sent. Nobody tries again. */
  readonly error?: string;
  /** The conversation's page is to give the message back to the user. */
  readonly recoverInConversation?: boolean;
};

/** Whether the conversation's page is to give the message back, as seen from a backend. */
export const isReturnedIn = (
  conversationId: string,
  entry: PendingTaskAttachments,
  { backend, orgId }: ActiveBackend,
): boolean =>
  entry.recoverInConversation === true &&
  entry.conversationId === conversationId &&
  (!entry.backendId || (entry.backendId === backend.id && entry.orgId === orgId));

type PendingTaskAttachmentsState = {
  byTaskId: Readonly<Record<string, PendingTaskAttachments>>;
  setPendingTaskAttachments: (taskId: string, entry: PendingTaskAttachments) => void;
  /** Removes and gives the entry. */
  consumePendingTaskAttachments: (taskId: string) => PendingTaskAttachments | null;
};

/** Files can't be stored: a reload loses them. */
export const usePendingTaskAttachmentsStore = create<PendingTaskAttachmentsState>()((set, get) => ({
  byTaskId: {},
  setPendingTaskAttachments: (taskId, entry) =>
    set(({ byTaskId }) => ({ byTaskId: { ...byTaskId, [taskId]: entry } })),
  consumePendingTaskAttachments: (taskId) => {
    const { [taskId]: entry, ...byTaskId } = get().byTaskId;
    if (!entry) return null;
    set({ byTaskId });
    return entry;
  },
}));

export const { setPendingTaskAttachments, consumePendingTaskAttachments } =
  usePendingTaskAttachmentsStore.getState();
