import type { MessageEvent } from "@velquin/agent-server-client";
import { memo } from "react";
import type { StreamingDeltaEvent } from "#/types/conversation-event.ts";
import { useStreamedText } from "../shared/use-streamed-text.ts";
import { getReasoningText, splitThinkTag } from "../steps/event-texts.ts";
import { ChatMessage } from "./chat-message.tsx";
import { CollapsibleThinking } from "./collapsible-thinking.tsx";
import { ImageCarousel } from "./image-carousel.tsx";
import { getMessageDisplayText } from "./message-display-text.ts";
import { MessageEditedMarker } from "./message-edited-marker.tsx";
import { useEditedMessageText } from "./message-edits.ts";

function getImageUrls({ llm_message: { content } }: MessageEvent): string[] {
  // Older servers send a plain text.
  if (!Array.isArray(content)) return [];
  return content.flatMap((part) => (part.type === "image" ? part.image_urls : []));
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
  const editedText = isAgent ? edit : undefined;
  const text = useStreamedText(
    isStreaming ? (event.content ?? "") : (editedText ?? getMessageDisplayText(event)),
    isStreaming,
  );
  const { reasoning, message } = isAgent
    ? splitThinkTag(text, isStreaming)
    : { reasoning: "", message: text };
  const thoughts = isAgent
    ? [getReasoningText(isStreaming ? event : event.llm_message), reasoning]
    : [];
  const images = isStreaming ? [] : getImageUrls(event);
  return (
    <>
      {!suppressReasoning && (
        <CollapsibleThinking
          content={thoughts.filter(Boolean).join("\n\n")}
          expansionId={`reasoning-${event.id}`}
        />
      )}
      {(!isStreaming || message.trim()) && (
        <ChatMessage
          type={event.source}
          message={message}
          isStreaming={isStreaming}
          isFromPlanningAgent={isFromPlanningAgent}
          timestamp={event.timestamp}
        >
          {images.length > 0 && <ImageCarousel images={images} />}
          {editedText !== undefined && <MessageEditedMarker />}
        </ChatMessage>
      )}
    </>
  );
});
