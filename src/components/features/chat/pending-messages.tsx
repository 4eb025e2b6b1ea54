/*
 * Lists the pending messages of the open conversation, each drawn as a user's message that can be
 * retried, dismissed or stopped. Its images are split into those shown in a carousel and those
 * treated as files, whose names go into the text. Object URLs for the carousel live in a small
 * external store that makes them on subscribing and revokes them on unsubscribing, so they last no
 * longer than the component.
 */
import { useMemo, useSyncExternalStore } from "react";
import { useTranslation } from "react-i18next";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isStartId } from "#/stores/conversation-launch-store.ts";
import type { PendingMessage } from "#/stores/pending-message.ts";
import { isPendingIn, usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { describeUploadedFiles, splitImagesForUpload } from "#/utils/conversations/attachments.ts";
import { ChatMessage } from "./messages/chat-message.tsx";
import { ImageCarousel } from "./messages/image-carousel.tsx";
import { ExpansionSubScopeContext } from "./steps/expansion.ts";
import { useSendPendingMessage } from "./use-chat-submit.ts";

/**
 * One shared array, because useSyncExternalStore compares snapshots by identity: a new empty array
 * on each read would look like a change each time.
 */
const NO_ADDRESSES: readonly string[] = [];

/** Addresses exist for as long as somebody watches them: the browser holds the files until they go. */
function createAddresses(images: readonly File[]) {
  let addresses = NO_ADDRESSES;
  return {
    get: () => addresses,
    watch: (onChange: () => void) => {
      // Made on subscribing and not while rendering, since React may throw a render away without
      // any clean-up, and its addresses would then never be revoked.
      addresses = images.map((image) => URL.createObjectURL(image));
      onChange();
      return () => {
        addresses.forEach((address) => URL.revokeObjectURL(address));
        addresses = NO_ADDRESSES;
      };
    },
  };
}

function useImageAddresses(images: readonly File[]): readonly string[] {
  // Another images array gives another store, and leaving the old one revokes its addresses. The
  // array must therefore stay the same between renders, which the useMemo around
  // splitImagesForUpload sees to.
  const { watch, get } = useMemo(() => createAddresses(images), [images]);
  return useSyncExternalStore(watch, get);
}

/** Looks like the conversation's own message that takes its place. */
function PendingMessageView({
  message,
  pendingLabel,
  showPendingStatus,
}: {
  message: PendingMessage;
  pendingLabel?: string;
  showPendingStatus: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { id, conversationId, text, status, images, files, imagesMarkedUploadAsFile } = message;
  const { removePendingMessage, returnPendingMessage } = usePendingMessageStore.getState();
  const sendPending = useSendPendingMessage();
  const { imagesToEmbed, imagesAsFiles } = useMemo(
    () => splitImagesForUpload(images, imagesMarkedUploadAsFile),
    [images, imagesMarkedUploadAsFile],
  );
  const imageAddresses = useImageAddresses(imagesToEmbed);
  const fileNames = [...files, ...imagesAsFiles].map(({ name }) => name);
  // Any status but "error" shows as sending. While the conversation still has a start id, neither
  // of the two is passed on.
  const progress = status === "error" ? "error" : "sending";
  return (
    // As far from the next one as the row that takes its place.
    <div className="pb-2">
      <ChatMessage
        type="user"
        message={describeUploadedFiles(text, fileNames, t)}
        pendingStatus={isStartId(conversationId) ? undefined : progress}
        pendingLabel={pendingLabel}
        showPendingStatus={showPendingStatus}
        onRetry={() => void sendPending(id)}
        onDismiss={() => removePendingMessage(id)}
        onStop={() => returnPendingMessage(id)}
      >
        {imagesToEmbed.length > 0 && <ImageCarousel size="small" images={imageAddresses} />}
      </ChatMessage>
    </div>
  );
}

/** What the user has sent and the conversation doesn't show by itself yet. */
export function PendingMessages({
  pendingLabel,
  showPendingStatus = true,
}: {
  /** What sending waits for. */
  pendingLabel?: string;
  showPendingStatus?: boolean;
}) {
  const { conversationId } = useOptionalConversationId();
  // Selects the whole list and filters it while rendering, as a filtering selector would return a
  // new array on each call.
  const pendingMessages = usePendingMessageStore((store) => store.pendingMessages);
  return pendingMessages.filter(isPendingIn(conversationId)).map((message) => (
    <ExpansionSubScopeContext key={message.id} value={message.id}>
      <PendingMessageView
        message={message}
        pendingLabel={pendingLabel}
        showPendingStatus={showPendingStatus}
      />
    </ExpansionSubScopeContext>
  ));
}
