import { type RefObject, useCallback, useEffect } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { keepRowsInPlace } from "./keep-rows-in-place.ts";
import type { ChatState } from "./use-chat-state.ts";
import { useOlderEvents } from "./use-older-events.ts";

/** So near to the top, or with so little to scroll, the reader wants what came before. */
const REACH_PX = 80;

/** Brings older events as the reader comes near the first ones, and keeps the rows in their place. */
export function useOlderEventsOnScroll({
  conversationId,
  scrollRef,
}: {
  conversationId: string | null;
  scrollRef: RefObject<HTMLElement | null>;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const prepend = useCallback(
    (addEvents: () => void) => {
      if (scrollRef.current) keepRowsInPlace(scrollRef.current, addEvents);
    },
    [scrollRef],
  );
  const { isLoading, hasMore, loadOlder } = useOlderEvents(conversationId, prepend);

  const loadIfNear = useCallback(() => {
    const container = scrollRef.current;
    if (!container || isLoading || !hasMore) return;
    const { scrollTop, scrollHeight, clientHeight } = container;
    if (scrollTop > REACH_PX && scrollHeight > clientHeight + REACH_PX) return;
    loadOlder().catch((error: unknown) => {
      const reason = getRequestErrorMessage(error, t(I18nKey.ERROR$GENERIC));
      useErrorMessageStore.getState().setErrorMessage(reason);
    });
  }, [scrollRef, isLoading, hasMore, loadOlder, t]);

  return { isLoadingOlder: isLoading, hasOlderEvents: hasMore, loadIfNear };
}

/** The newest page may not even fill the view. For the component that shows the rows. */
export function useFilledView(
  container: HTMLElement | null,
  { events, renderableEvents }: ChatState,
  { hasOlderEvents, loadIfNear }: ReturnType<typeof useOlderEventsOnScroll>,
): void {
  useEffect(() => {
    if (!container || events.length === 0) return;
    if (container.scrollHeight <= container.clientHeight + REACH_PX) loadIfNear();
    // Asked again for each change of the rows, not of the function.
    // oxlint-disable-next-line react/exhaustive-deps
  }, [container, events.length, renderableEvents.length, hasOlderEvents]);
}
