import type { MessageEvent } from "@velquin/agent-server-client";
import { memo } from "react";
import { getReasoningText, splitThinkTag } from "#/components/features/chat/steps/event-texts.ts";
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

/** A message of the user or the agent. */
export const ChatMessageEvent = memo(function ChatMessageEvent({
  event,
  suppressReasoning = false,
  isFromPlanningAgent,
}: {
  event: MessageEvent;
  /** What the agent thought stands elsewhere. */
  suppressReasoning?: boolean;
  isFromPlanningAgent?: boolean;
}) {
  const isAgent = event.source === "agent";
  const edit = useEditedMessageText(event.id);
  const editedText = isAgent ? edit : undefined;
  const text = editedText ?? getMessageDisplayText(event);
  const { reasoning, message } = isAgent
    ? splitThinkTag(text, false)
    : { reasoning: "", message: text };
  const thoughts = isAgent ? [getReasoningText(event.llm_message), reasoning] : [];
  const images = getImageUrls(event);
  return (
    <>
      {!suppressReasoning && (
        <CollapsibleThinking
          content={thoughts.filter(Boolean).join("\n\n")}
          expansionId={`reasoning-${event.id}`}
        />
      )}
      <ChatMessage
        type={event.source}
        message={message}
        isFromPlanningAgent={isFromPlanningAgent}
        timestamp={event.timestamp}
      >
        {images.length > 0 && <ImageCarousel images={images} />}
        {editedText !== undefined && <MessageEditedMarker />}
      </ChatMessage>
    </>
  );
});
