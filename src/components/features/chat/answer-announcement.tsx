import { useState } from "react";
import { getMarkdownText } from "#/components/blocks/markdown/parse-markdown.ts";
import type { UiEvent } from "#/types/conversation-event.ts";
import { isFinishAction, isMessageEvent } from "#/utils/conversations/event-guards.ts";
import { getMessageDisplayText } from "./messages/message-display-text.ts";
import { splitThinkTag } from "./steps/event-texts.ts";
import { readText } from "#/utils/conversations/tool-record.ts";

function readAnswer(event: UiEvent | undefined): string {
  if (event?.source !== "agent") return "";
  if (isMessageEvent(event)) return splitThinkTag(getMessageDisplayText(event), false).message;
  return isFinishAction(event) ? readText(event.action.message) : "";
}

/**
 * Reads the agent's answers to who can't see them, each once it is complete. The messages themselves
 * are no live region: they change with every word, and come and go as the reader scrolls.
 */
export function AnswerAnnouncement({
  newestEvent,
  isHistoryReady,
}: {
  newestEvent: UiEvent | undefined;
  /** What was there before the conversation was opened is no news. */
  isHistoryReady: boolean;
}) {
  const [knownId, setKnownId] = useState(newestEvent?.id);
  if (!isHistoryReady && newestEvent?.id !== knownId) setKnownId(newestEvent?.id);
  const isNews = isHistoryReady && newestEvent?.id !== knownId;
  return (
    <div aria-live="polite" data-testid="answer-announcement" className="sr-only">
      {isNews && getMarkdownText(readAnswer(newestEvent))}
    </div>
  );
}
