import { useEffect, useEffectEvent, useRef } from "react";
import { useConversationStore } from "#/stores/conversation-store.ts";

type Composer = ReturnType<typeof useConversationStore.getState>;

const countAttached = ({ images, files }: Composer) => images.length + files.length;
const countUnread = ({ loadingImages, loadingFiles }: Composer) =>
  loadingImages.length + loadingFiles.length;

/**
 * Files are read before they are attached, which takes longer than a key press. Whoever sends
 * meanwhile means them, too: the message waits, and goes out only with all of them.
 */
export function useWholeMessage(send: () => void) {
  const hasAttachments = useConversationStore((store) => countAttached(store) > 0);
  const hasUnread = useConversationStore((store) => countUnread(store) > 0);
  /** How many attachments the message that waits has to have. */
  const awaitedCount = useRef<number | null>(null);

  const sendAwaited = useEffectEvent(() => {
    const awaited = awaitedCount.current ?? Infinity;
    awaitedCount.current = null;
    const isWhole = countAttached(useConversationStore.getState()) >= awaited;
    if (isWhole) send();
  });
  useEffect(() => {
    if (!hasUnread) sendAwaited();
  }, [hasUnread]);

  const sendWhole = (): void => {
    const store = useConversationStore.getState();
    if (countUnread(store) === 0) send();
    else awaitedCount.current = countAttached(store) + countUnread(store);
  };
  /** For when the user goes on writing: then it is no longer the message that they wanted to send. */
  const keepWriting = (): void => {
    awaitedCount.current = null;
  };
  return { hasAttachments: hasAttachments || hasUnread, sendWhole, keepWriting };
}
