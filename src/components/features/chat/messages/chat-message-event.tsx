import type { MessageEvent } from "@velquin/agent-server-client";
import { splitThinkTag } from "#/components/features/chat/steps/event-texts.ts";
import { ChatMessage } from "./chat-message.tsx";
import { ImageCarousel } from "./image-carousel.tsx";
import { getMessageDisplayText } from "./message-display-text.ts";

export function ChatMessageEvent({
  event,
  isFromPlanningAgent,
}: {
  event: MessageEvent;
  suppressReasoning?: boolean;
  isFromPlanningAgent?: boolean;
}) {
  const text = getMessageDisplayText(event);
  const message = event.source === "agent" ? splitThinkTag(text, false).message : text;
  const images = event.llm_message.content.flatMap((part) =>
    part.type === "image" ? part.image_urls : [],
  );
  return (
    <ChatMessage
      type={event.source}
      message={message}
      isFromPlanningAgent={isFromPlanningAgent}
      timestamp={event.timestamp}
    >
      {images.length > 0 && <ImageCarousel images={images} />}
    </ChatMessage>
  );
}
