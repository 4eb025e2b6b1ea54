/*
 * Scrolls when the open conversation gets another model answer, taking the last entry that
 * switched nothing or that the user started.
 */
import { useEffect, useEffectEvent, useRef } from "react";
import { useModelStore } from "#/stores/model-store.ts";
import { getOwn } from "#/utils/data/get-own.ts";

/** What "/model" answers stands at the end, where whoever reads further up would not see it. */
export function useScrollToModelAnswer(conversationId: string | null, scroll: () => void): void {
  const answerId = useModelStore(
    ({ entriesByConversation }) =>
      getOwn(entriesByConversation, conversationId)?.findLast(
        ({ switchedTo, initiator }) => !switchedTo || initiator === "user",
      )?.id,
  );
  const shown = useRef({ conversationId, answerId });
  const follow = useEffectEvent(scroll);
  useEffect(() => {
    // True while the conversation stays the same. Changing to another one only records its answer,
    // so opening a chat with an old answer doesn't scroll.
    const isNew = shown.current.conversationId === conversationId;
    if (isNew && answerId && shown.current.answerId !== answerId) follow();
    shown.current = { conversationId, answerId };
  }, [conversationId, answerId]);
}
