/*
 * Stores the unsent text of the composer and puts it back. With a conversation id, the draft is
 * kept in that conversation's state and written after a pause in typing; without one, it goes to
 * session storage at once. When the id changes, the layout effect's cleanup first writes the
 * pending draft of the conversation being left, and only then does the effect fill the same
 * element for the new one.
 */
import { type RefObject, useCallback, useLayoutEffect, useRef } from "react";
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser-storage.ts";
import {
  clearContentEditable,
  getContentEditableText,
  placeCaretAtEnd,
} from "#/utils/content-editable.ts";
import {
  getConversationState,
  isTaskConversationId,
  markConversationDraftEdited,
  setConversationState,
} from "#/utils/conversation-local-storage.ts";

/** Removed by the home page when the conversation has started. */
export const HOME_PROMPT_DRAFT_KEY = "vq:home-prompt-draft";

const SAVE_AFTER_MS = 500;

type PendingSave = { conversationId: string; revision: string; timer: number };

function saveConversationDraft({ conversationId, revision }: PendingSave, text: string): void {
  // An empty box is stored as null, the same value the comparison below expects.
  const draftMessage = text || null;
  if (getConversationState(conversationId).draftMessage === draftMessage) return;
  // The revision keeps it from replacing what was typed or cleared since, here or in another window.
  setConversationState(conversationId, { draftMessage }, revision);
}

/** Keeps what isn't sent yet, for each conversation and for the home page. */
export function useComposerDraft(
  conversationId: string | null,
  inputRef: RefObject<HTMLElement | null>,
  { persist = true }: { persist?: boolean } = {},
) {
  const pendingSave = useRef<PendingSave | null>(null);
  // Outlives a change of the id, so that the effect can tell which conversation came before.
  const previousId = useRef<string | null>(null);

  useLayoutEffect(() => {
    const input = inputRef.current;
    if (!input || !persist) return;
    const cameFrom = previousId.current;
    previousId.current = conversationId;

    const typed = getContentEditableText(input).trim();
    const hasJustStarted =
      conversationId &&
      cameFrom &&
      isTaskConversationId(cameFrom) &&
      !isTaskConversationId(conversationId);
    // When a task id gives way to a real conversation id, the text typed meanwhile stays in the
    // box and becomes the new id's draft. With an empty box, or after any other change, the stored
    // draft replaces the content.
    if (hasJustStarted && typed) {
      setConversationState(conversationId, { draftMessage: typed });
    } else {
      clearContentEditable(input);
      const draft = conversationId
        ? getConversationState(conversationId).draftMessage
        : readBrowserStorage("sessionStorage", HOME_PROMPT_DRAFT_KEY);
      if (draft) {
        input.textContent = draft;
        placeCaretAtEnd(input);
      }
    }
    return () => {
      // The element still shows the old text here. Waiting for the timer instead would store the
      // next conversation's text under this id.
      const save = pendingSave.current;
      pendingSave.current = null;
      if (!save) return;
      clearTimeout(save.timer);
      saveConversationDraft(save, getContentEditableText(input).trim());
    };
  }, [conversationId, persist, inputRef]);

  const saveDraft = useCallback(() => {
    const input = inputRef.current;
    if (!input || !persist) return;
    const readText = () => getContentEditableText(input).trim();
    if (!conversationId) {
      writeBrowserStorage("sessionStorage", HOME_PROMPT_DRAFT_KEY, readText() || null);
      return;
    }
    // Each change restarts the wait: typing at 0 and at 300 ms leads to one write, at 800 ms.
    if (pendingSave.current) clearTimeout(pendingSave.current.timer);
    const save: PendingSave = {
      conversationId,
      revision: markConversationDraftEdited(conversationId),
      timer: window.setTimeout(() => {
        // Tells the effect's cleanup that nothing is left to save.
        pendingSave.current = null;
        saveConversationDraft(save, readText());
      }, SAVE_AFTER_MS),
    };
    pendingSave.current = save;
  }, [conversationId, persist, inputRef]);

  return { saveDraft };
}
