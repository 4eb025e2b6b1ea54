import { memo, useEffect, useState } from "react";
import { getMarkdownText } from "#/components/blocks/markdown/parse-markdown.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isChatVisibleEvent } from "#/utils/conversations/chat-visibility.ts";
import {
  isActionEvent,
  isAskUserAction,
  isFinishAction,
  isMessageEvent,
} from "#/utils/conversations/event-guards.ts";
import { readText } from "#/utils/conversations/tool-record.ts";
import { readAskUserOptions } from "./list/read-ask-user-options.ts";
import { getMessageDisplayText } from "./messages/message-display-text.ts";
import { ANNOUNCED_MS } from "./shared/announced-ms.ts";
import { splitThinkTag } from "./steps/event-texts.ts";

/** The agent says something, or asks the user. */
const isSpoken = (event: ConversationEvent): boolean =>
  event.source === "agent" &&
  isChatVisibleEvent(event) &&
  (isMessageEvent(event) || isFinishAction(event) || isAskUserAction(event));

function readSpoken(event: ConversationEvent): string {
  if (isMessageEvent(event)) {
    return getMarkdownText(splitThinkTag(getMessageDisplayText(event), false).message);
  }
  if (!isActionEvent(event)) return "";
  const { action } = event;
  if (!isAskUserAction(event)) return getMarkdownText(readText(action.message));
  const options = readAskUserOptions(action).map(({ label }) => label);
  return [readText(action.question), ...options].join("\n");
}

const Spoken = memo(function Spoken({
  event,
  onTold,
}: {
  event: ConversationEvent;
  onTold: (id: string) => void;
}) {
  const { id } = event;
  useEffect(() => {
    const timer = setTimeout(onTold, ANNOUNCED_MS, id);
    return () => clearTimeout(timer);
  }, [id, onTold]);
  return <p>{readSpoken(event)}</p>;
});

/**
 * Reads what the agent says to who can't see it, each message once it is complete. The messages
 * themselves are no live region: they change with every word, and come and go as the reader scrolls.
 */
export const AnswerAnnouncement = memo(function AnswerAnnouncement({
  events,
  isStarting,
  isHistoryReady,
}: {
  events: readonly ConversationEvent[];
  /** A conversation that has only just been begun: all that is said there is news. */
  isStarting: boolean;
  /** What was there before the conversation was opened is none. */
  isHistoryReady: boolean;
}) {
  const newestId = events.at(-1)?.id;
  const [isNew] = useState(isStarting);
  const [toldId, setToldId] = useState(isNew ? undefined : newestId);
  const news = events.slice(events.findLastIndex(({ id }) => id === toldId) + 1).filter(isSpoken);
  const hasNews = (isNew || isHistoryReady) && news.length > 0;
  if (!hasNews && newestId !== toldId) setToldId(newestId);
  return (
    <div aria-live="polite" data-testid="answer-announcement" className="sr-only">
      {hasNews && news.map((event) => <Spoken key={event.id} event={event} onTold={setToldId} />)}
    </div>
  );
});
