import { type RefObject, useCallback, useEffectEvent, useLayoutEffect, useRef } from "react";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import {
  getConversationDraftRevision,
  getConversationState,
  isTaskConversationId,
  markConversationDraftEdited,
  setConversationState,
} from "#/utils/conversations/conversation-local-storage.ts";
import { isBlank, placeText } from "./text-box.ts";

/** Removed by the home page when the conversation has started. */
export const HOME_PROMPT_DRAFT_KEY = "vq:home-prompt-draft";

const SAVE_AFTER_MS = 500;

const readDraft = (conversationId: string | null): string | null =>
  conversationId
    ? getConversationState(conversationId).draftMessage
    : readBrowserStorage("sessionStorage", HOME_PROMPT_DRAFT_KEY);

/** The draft of a sent message is kept until it has arrived, but must not be sent a second time. */
function isDraftSent(conversationId: string | null): boolean {
  if (!conversationId) {
    const draft = readDraft(null);
    return Object.values(useConversationLaunchStore.getState().launches).some(
      (launch) => !launch?.targetId && !launch?.error && launch?.message.trim() === draft,
    );
  }
  const revision = getConversationDraftRevision(conversationId);
  if (!revision) return false;
  const { pendingMessages } = usePendingMessageStore.getState();
  return pendingMessages.some((message) => message.draftRevision === revision);
}

/** With its revision, a draft replaces nothing that was typed or cleared since, here or in another window. */
function writeDraft(conversationId: string | null, text: string, revision?: string): void {
  const draftMessage = text.trim() || null;
  if (!conversationId) {
    writeBrowserStorage("sessionStorage", HOME_PROMPT_DRAFT_KEY, draftMessage);
  } else if (readDraft(conversationId) !== draftMessage) {
    setConversationState(conversationId, { draftMessage }, revision);
  }
}

/**
 * Keeps what isn't sent yet, for each conversation and for the home page. `onOpen` runs when the box
 * shows what another conversation has.
 */
export function useComposerDraft(
  conversationId: string | null,
  inputRef: RefObject<HTMLTextAreaElement | null>,
  { persist, onOpen }: { persist: boolean; onOpen: () => void },
) {
  const pendingSave = useRef<{ timer: number; save: () => void }>(null);
  const previousId = useRef<string | null>(undefined);

  const savePending = useCallback(() => {
    clearTimeout(pendingSave.current?.timer);
    pendingSave.current?.save();
    pendingSave.current = null;
  }, []);

  const open = useEffectEvent((input: HTMLTextAreaElement) => {
    const cameFrom = previousId.current;
    previousId.current = conversationId;
    const hasStarted =
      cameFrom &&
      isTaskConversationId(cameFrom) &&
      conversationId &&
      !isTaskConversationId(conversationId);
    if (hasStarted && !isBlank(input)) {
      writeDraft(conversationId, input.value);
      return;
    }
    // What was attached for one conversation must not go to the next.
    if (cameFrom !== undefined && cameFrom !== conversationId) {
      useConversationStore.getState().clearAllFiles();
    }
    placeText(input, (!isDraftSent(conversationId) && readDraft(conversationId)) || "");
    onOpen();
  });

  useLayoutEffect(() => {
    const input = inputRef.current;
    if (!input || !persist) return;
    open(input);
    window.addEventListener("pagehide", savePending);
    // Other parts of the page may go on with it.
    input.addEventListener("blur", savePending);
    return () => {
      window.removeEventListener("pagehide", savePending);
      input.removeEventListener("blur", savePending);
      savePending();
    };
  }, [conversationId, persist, inputRef, savePending]);

  /** At once, or when the user pauses. */
  return useCallback(
    ({ isUrgent = false } = {}) => {
      const input = inputRef.current;
      if (!input || !persist) return;
      clearTimeout(pendingSave.current?.timer);
      pendingSave.current = null;
      if (isUrgent || !conversationId) {
        writeDraft(conversationId, input.value);
        return;
      }
      const revision = markConversationDraftEdited(conversationId);
      pendingSave.current = {
        timer: window.setTimeout(savePending, SAVE_AFTER_MS),
        save: () => writeDraft(conversationId, input.value, revision),
      };
    },
    [conversationId, persist, inputRef, savePending],
  );
}
