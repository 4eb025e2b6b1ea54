import { type RefObject, useEffect, useEffectEvent } from "react";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import {
  getConversationState,
  setConversationState,
} from "#/utils/conversations/conversation-local-storage.ts";
import { isBlank, placeText, replaceText } from "./text-box.ts";
import { useComposerDraft } from "./use-composer-draft.ts";

/** What comes back stands before what was written since. */
function joinTexts(returned: string, written: string | null): string {
  if (!written?.trim() || written.trim() === returned.trim()) return returned;
  return returned.trim() ? `${returned}\n\n${written}` : written;
}

/** What the text box holds apart from what the user types: drafts, and texts from other parts of the page. */
export function useComposerInput(
  inputRef: RefObject<HTMLTextAreaElement | null>,
  { persistDraft, onPlaced }: { persistDraft: boolean; onPlaced: () => void },
) {
  const { conversationId } = useOptionalConversationId();
  const saveDraft = useComposerDraft(conversationId, inputRef, {
    persist: persistDraft,
    onOpen: onPlaced,
  });

  const scope = conversationId ? "conversation" : "home";
  const messageToSend = useConversationStore(({ messageToSend: message }) =>
    message?.target === scope ? message : null,
  );
  const returned = useConversationStore((store) => store.messageRestoreIfEmpty);

  const place = useEffectEvent((text: string, put = placeText) => {
    if (!inputRef.current) return;
    put(inputRef.current, text);
    onPlaced();
  });

  useEffect(() => {
    if (!messageToSend) return;
    const { addAttachments, clearMessageToSend } = useConversationStore.getState();
    const { text, target } = messageToSend;
    // The home page gets back what could not start, perhaps while the user writes the next message.
    if (target === "home") place(joinTexts(text, inputRef.current?.value ?? null));
    else place(text, replaceText);
    if (messageToSend.attachments) addAttachments(messageToSend.attachments);
    clearMessageToSend();
  }, [messageToSend, inputRef]);

  const takeBack = useEffectEvent(
    ({ text, isKept, attachments, conversationId: origin }: NonNullable<typeof returned>) => {
      if (origin && origin !== conversationId) {
        const draftMessage = joinTexts(text, getConversationState(origin).draftMessage);
        setConversationState(origin, { draftMessage });
        return;
      }
      if (!isKept && !isBlank(inputRef.current)) return;
      if (attachments) useConversationStore.getState().addAttachments(attachments);
      place(joinTexts(text, inputRef.current?.value ?? null));
      // It is the user's own text again, which is worth a draft.
      saveDraft();
    },
  );
  useEffect(() => {
    if (!returned) return;
    takeBack(returned);
    useConversationStore.getState().clearMessageRestoreIfEmpty();
  }, [returned]);

  return { saveDraft };
}
