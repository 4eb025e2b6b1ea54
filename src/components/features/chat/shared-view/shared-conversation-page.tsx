/*
 * Loads a shared conversation and its events separately and shows a header above a scrolling
 * history. A spinner stands while either is pending; after that, missing data from either one
 * gives the not-found text. The scrolling element is kept in state, so that setting it renders the
 * page again and passes the element on to SharedHistory.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useSharedConversation } from "#/hooks/conversations/use-shared-conversation.ts";
import { useSharedConversationEvents } from "#/hooks/conversations/use-shared-conversation-events.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ChatMessagesSkeleton } from "../chat-messages-skeleton.tsx";
import { SharedHistory } from "../later-parts.ts";
import { SharedConversationHeader } from "./shared-conversation-header.tsx";

const centred = "flex h-full items-center justify-center";

/** A conversation as everybody with its address may read it. */
export function SharedConversationPage({ conversationId }: { conversationId: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: conversation, isPending } = useSharedConversation(conversationId);
  // Handed down whole, because SharedHistory also needs its paging state, its error and the
  // function that fetches more.
  const history = useSharedConversationEvents(conversationId);
  // The list needs the element itself, which is there only after the first render.
  const [scrollParent, setScrollParent] = useState<HTMLElement | null>(null);

  if (isPending || history.isPending) {
    return (
      <div role="status" className={centred}>
        <LoadingSpinner size="large" />
      </div>
    );
  }
  // What has been read stays, whatever fails later.
  if (!conversation || !history.data) {
    return <p className={centred}>{t(I18nKey.CONVERSATION$NOT_FOUND)}</p>;
  }
  // min-h-0 lets the main element shrink below the height of its content, so that it scrolls by
  // itself instead of stretching the column. The overflow-anchor class turns off the browser's own
  // scroll anchoring.
  return (
    <div className="flex h-full flex-col">
      <SharedConversationHeader conversation={conversation} />
      <main
        ref={setScrollParent}
        data-testid="shared-conversation"
        // For the keys that scroll.
        tabIndex={0}
        className="min-h-0 flex-1 overflow-y-auto px-4 pb-6 -outline-offset-2 [overflow-anchor:none]"
      >
        <div className="border-border mx-auto w-full max-w-3xl rounded-xl border p-4">
          <SharedHistory
            history={history}
            scrollParent={scrollParent}
            fallback={<ChatMessagesSkeleton />}
          />
        </div>
      </main>
    </div>
  );
}
