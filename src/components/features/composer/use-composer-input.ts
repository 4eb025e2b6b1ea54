/*
 * Owns the reference to the text box and fills it on request from the conversation store. Two
 * effects each take one kind of request, a message to send or one to restore, and clear it
 * afterwards so that it is applied once. The stored draft is already in place by then, because
 * useComposerDraft restores it in a layout effect.
 */
import { useEffect, useEffectEvent, useRef } from "react";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import {
  getContentEditableText,
  isContentEditableEmpty,
  placeCaretAtEnd,
} from "#/utils/content-editable.ts";
import { useComposerDraft } from "./use-composer-draft.ts";

/**
 * The composer's text box, with its draft and what other parts of the page put into it. `onPlaced`
 * runs after such a text was placed.
 */
export function useComposerInput({
  persistDraft = true,
  onPlaced,
}: {
  persistDraft?: boolean;
  onPlaced: () => void;
}) {
  const inputRef = useRef<HTMLDivElement>(null);
  const { conversationId } = useOptionalConversationId();
  const { saveDraft } = useComposerDraft(conversationId, inputRef, { persist: persistDraft });

  const scope = conversationId ? "conversation" : "home";
  // A message meant for the other scope is left in the store.
  const messageToSend = useConversationStore(({ messageToSend: message }) =>
    message?.target === scope ? message : null,
  );
  const messageToRestore = useConversationStore((store) => store.messageRestoreIfEmpty);

  const place = useEffectEvent((text: string) => {
    const input = inputRef.current;
    if (!input) return;
    input.textContent = text;
    placeCaretAtEnd(input);
    // Setting textContent fires no input event, so the composer has to be told.
    onPlaced();
  });

  useEffect(() => {
    if (!messageToSend) return;
    // Replaces whatever the box holds and, unlike restore, saves no draft.
    place(messageToSend.text);
    useConversationStore.getState().clearMessageToSend();
  }, [messageToSend]);

  const restore = useEffectEvent((text: string, isKept = false) => {
    const input = inputRef.current;
    if (!input) return;
    // Text already in the box wins unless isKept is set. Then both stay: restoring "a" over "b"
    // gives "a", a blank line and "b".
    const typed = isContentEditableEmpty(input) ? "" : getContentEditableText(input);
    if (typed && !isKept) return;
    place(typed ? `${text}\n\n${typed}` : text);
    // It is the user's own text again, which is worth a draft.
    saveDraft();
  });
  useEffect(() => {
    if (!messageToRestore) return;
    restore(messageToRestore.text, messageToRestore.isKept);
    useConversationStore.getState().clearMessageRestoreIfEmpty();
  }, [messageToRestore]);

  return { inputRef, conversationId, saveDraft };
}
