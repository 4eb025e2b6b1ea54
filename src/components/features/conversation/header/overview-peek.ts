import { useConversationStore } from "#/stores/conversation-store.ts";

/** So long the pointer may be on its way from the button to what it has opened. */
const CLOSE_DELAY_MS = 150;

let closeTimer: ReturnType<typeof setTimeout> | undefined;

const setPeeked = (isPeeked: boolean) =>
  useConversationStore.getState().setIsOverviewPanelPeeked(isPeeked);

/** The overview can be peeked at while the panel takes its place. */
export function openOverviewPeek(): void {
  clearTimeout(closeTimer);
  const { isRightPanelShown, isOverviewPanelShown } = useConversationStore.getState();
  if (isRightPanelShown && !isOverviewPanelShown) setPeeked(true);
}

export function closeOverviewPeekSoon(): void {
  clearTimeout(closeTimer);
  closeTimer = setTimeout(setPeeked, CLOSE_DELAY_MS, false);
}

export function closeOverviewPeekNow(): void {
  clearTimeout(closeTimer);
  setPeeked(false);
}
