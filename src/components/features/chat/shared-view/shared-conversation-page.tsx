import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { SettingsNotice } from "#/components/blocks/settings-form/settings-notice.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useSharedConversation } from "#/hooks/conversations/use-shared-conversation.ts";
import { useSharedConversationEvents } from "#/hooks/conversations/use-shared-conversation-events.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { Messages } from "../list/messages.tsx";
import { createUiEventReader } from "./create-ui-event-reader.ts";
import { SharedConversationHeader } from "./shared-conversation-header.tsx";
import { useLoadMoreOnScroll } from "./use-load-more-on-scroll.ts";

const NO_EVENTS: never[] = [];
const centred = "flex h-full items-center justify-center";

/** A conversation as everybody with its address may read it. */
export function SharedConversationPage({ conversationId }: { conversationId: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: conversation, isPending } = useSharedConversation(conversationId);
  const history = useSharedConversationEvents(conversationId);
  const { data: events = NO_EVENTS, hasNextPage, isFetchingNextPage, fetchNextPage } = history;
  const [readUiEvents] = useState(createUiEventReader);
  const messages = useMemo(() => readUiEvents(events), [readUiEvents, events]);
  const [scrollParent, setScrollParent] = useState<HTMLElement | null>(null);
  const endRef = useLoadMoreOnScroll({
    // A page that has failed is read again when the reader wants it.
    hasNextPage: hasNextPage && !history.isFetchNextPageError,
    isFetchingNextPage,
    fetchNextPage,
  });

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
  return (
    <div className="flex h-full flex-col">
      <SharedConversationHeader conversation={conversation} />
      <main
        ref={setScrollParent}
        tabIndex={0}
        className="min-h-0 flex-1 overflow-y-auto px-4 pb-6 -outline-offset-2 [overflow-anchor:none]"
      >
        <div className="border-border mx-auto w-full max-w-3xl rounded-xl border p-4">
          {messages.length > 0 ? (
            <Messages messages={messages} allEvents={events} scrollParent={scrollParent} readOnly />
          ) : (
            !hasNextPage && (
              <p className="text-muted py-8 text-center text-sm">
                {t(I18nKey.CONVERSATION$NO_HISTORY_AVAILABLE)}
              </p>
            )
          )}
          <div ref={endRef} />
          {isFetchingNextPage && (
            <div role="status" className="flex justify-center pt-4">
              <LoadingSpinner size="small" />
            </div>
          )}
          {history.isFetchNextPageError && !isFetchingNextPage && (
            <SettingsNotice
              testId="shared-events-failure"
              text={getRequestErrorMessage(history.error, t(I18nKey.ERROR$GENERIC))}
              onRetry={() => fetchNextPage()}
            />
          )}
        </div>
      </main>
    </div>
  );
}
