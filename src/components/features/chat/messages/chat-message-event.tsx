/*
 * Draws a message of the user or the agent, both while it is streamed and when it is finished. The
 * text comes from the stream, an edit or the event itself, passes through the streaming hook, and
 * for the agent is then split into thoughts and answer. The thoughts go into a collapsible part
 * above, the answer into the message with its images, edit mark and reactions, and a critic's
 * rating follows below. Branching and the names of senders depend on the offers in the context.
 */
import type { MessageEvent } from "@velquin/agent-server-client";
import { memo, use } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgBranchPlus } from "#/icons/branch-plus.tsx";
import type { StreamingDeltaEvent } from "#/types/conversation-event.ts";
import { useStreamedText } from "../shared/use-streamed-text.ts";
import { getReasoningText, splitThinkTag } from "../steps/event-texts.ts";
import { ChatMessage } from "./chat-message.tsx";
import { CollapsibleThinking } from "./collapsible-thinking.tsx";
import { CriticResult } from "./critic-result.tsx";
import { ImageCarousel } from "./image-carousel.tsx";
import { getMessageDisplayText, getMessageImageUrls } from "./message-display-text.ts";
import { MessageEditedMarker } from "./message-edited-marker.tsx";
import type { ChatMessageAction } from "./message-action-bar.tsx";
import { useEditedMessageText } from "./message-notes.ts";
import { MessageOffersContext } from "./message-offers.ts";
import { parseProjectMessageHeader } from "./parse-project-message-header.ts";
import { ProjectMessageHeader } from "./project-message-header.tsx";
import { ReactionBar } from "./reaction-bar.tsx";

/** Goes on from the message in a new conversation, where the user can write an own one anew. */
function useBranchAction(eventId: string, ownText?: string): ChatMessageAction[] | undefined {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { branch } = use(MessageOffersContext);
  // Without an offer to branch this is undefined, and the message gets no such action.
  return (
    branch && [
      {
        icon: <SvgBranchPlus aria-hidden width={15} height={15} />,
        tooltip: t(I18nKey.CHAT_INTERFACE$BRANCH_FROM_HERE),
        onClick: () => branch(eventId, ownText),
      },
    ]
  );
}

/**
 * A message of the user or the agent. An answer keeps this component when it is finished: a new one
 * would show a long text from its beginning on, and lose what the reader has selected.
 */
export const ChatMessageEvent = memo(function ChatMessageEvent({
  event,
  suppressReasoning = false,
  isFromPlanningAgent,
}: {
  event: MessageEvent | StreamingDeltaEvent;
  /** What the agent thought stands elsewhere. */
  suppressReasoning?: boolean;
  isFromPlanningAgent?: boolean;
}) {
  const isStreaming = event.kind === "StreamingDeltaEvent";
  const isAgent = event.source === "agent";
  const edit = useEditedMessageText(event.id);
  // Only an agent's message is shown as edited; for a user's message an edit is ignored.
  const editedText = isAgent ? edit : undefined;
  // The hook runs for finished text too, as hooks can't be skipped between renders, and the flag
  // tells it which case it has. An edit to an empty text still counts, because only null or
  // undefined falls through to the original.
  const text = useStreamedText(
    isStreaming ? (event.content ?? "") : (editedText ?? getMessageDisplayText(event)),
    isStreaming,
  );
  // This works on what the hook returns, so thoughts are split off the text as far as it is shown.
  // A think tag around "Which file?" before "It is in notes.md." gives the first as reasoning and
  // the second as message.
  const { reasoning, message } = isAgent
    ? splitThinkTag(text, isStreaming)
    : { reasoning: "", message: text };
  // Separate reasoning stands before the tagged one. Empty parts are filtered out before they are
  // joined by a blank line, and with none left the collapsible part draws nothing.
  const thoughts = isAgent
    ? [getReasoningText(isStreaming ? event : event.llm_message), reasoning]
    : [];
  const images = isStreaming ? [] : getMessageImageUrls(event);
  // A reaction needs a finished message of the agent or the user; other sources get no bar.
  const isSaid = !isStreaming && (isAgent || event.source === "user");
  const branchAction = useBranchAction(event.id, event.source === "user" ? message : undefined);
  const { namesSenders } = use(MessageOffersContext);
  const header =
    namesSenders && !isStreaming && event.source === "user"
      ? parseProjectMessageHeader(message, event.sender)
      : null;
  // A stream without any answer yet draws no message, though its thoughts can already be read. A
  // finished message is drawn even when its text is empty, since it may still hold images.
  return (
    <>
      {!suppressReasoning && (
        <CollapsibleThinking
          content={thoughts.filter(Boolean).join("\n\n")}
          expansionId={`reasoning-${event.id}`}
        />
      )}
      {header && <ProjectMessageHeader header={header} />}
      {(!isStreaming || message.trim()) && (
        <ChatMessage
          type={event.source}
          message={header?.body ?? message}
          isStreaming={isStreaming}
          isFromPlanningAgent={isFromPlanningAgent}
          timestamp={event.timestamp}
          // A planning agent has a conversation of its own, which nobody can go on from.
          actions={isStreaming || isFromPlanningAgent ? undefined : branchAction}
        >
          {images.length > 0 && <ImageCarousel images={images} />}
          {editedText !== undefined && <MessageEditedMarker />}
          {isSaid && (
            <ReactionBar
              eventId={event.id}
              author={isAgent ? "agent" : "user"}
              isFromPlanningAgent={isFromPlanningAgent}
            />
          )}
        </ChatMessage>
      )}
      {isAgent && !isStreaming && event.critic_result && (
        <CriticResult criticResult={event.critic_result} />
      )}
    </>
  );
});
