/*
 * Shows the events read so far and fetches the next page when the marker behind them comes near
 * the view. The events pass through a reader that keeps its state between renders, then go to
 * Messages. Below the marker stands a spinner or, after a failed page, a notice with a retry. The
 * text for an empty history waits until no page is left, since a page may hold nothing visible.
 */
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { SettingsNotice } from "#/components/blocks/settings-form/settings-notice.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import type { useSharedConversationEvents } from "#/hooks/conversations/use-shared-conversation-events.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { Messages } from "../list/messages.tsx";
import { createUiEventReader } from "./create-ui-event-reader.ts";
import { useLoadMoreOnScroll } from "./use-load-more-on-scroll.ts";

/**
 * A constant, so that the memo below doesn't see a new array on each render while there is no
 * data.
 */
const NO_EVENTS: never[] = [];

/** What was said and done, page by page as the reader goes on. */
export function SharedHistory({
  history,
  scrollParent,
}: {
  history: ReturnType<typeof useSharedConversationEvents>;
  scrollParent: HTMLElement | null;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: events = NO_EVENTS, hasNextPage, isFetchingNextPage, fetchNextPage } = history;
  // State keeps the same reader for the life of the component; a new one on each render would
  // start over with the first event.
  const [readUiEvents] = useState(createUiEventReader);
  const messages = useMemo(() => readUiEvents(events), [readUiEvents, events]);
  const endRef = useLoadMoreOnScroll({
    // A page that has failed is read again when the reader wants it.
    hasNextPage: hasNextPage && !history.isFetchNextPageError,
    isFetchingNextPage,
    fetchNextPage,
  });
  return (
    <>
      {messages.length > 0 && (
        <Messages messages={messages} allEvents={events} scrollParent={scrollParent} readOnly />
      )}
      {messages.length === 0 && !hasNextPage && (
        <p className="text-muted py-8 text-center text-sm">
          {t(I18nKey.CONVERSATION$NO_HISTORY_AVAILABLE)}
        </p>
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
    </>
  );
}
