import type { ActionEvent } from "@velquin/agent-server-client";
import { readText } from "#/components/features/chat/steps/tool-record.ts";
import { ChatMessage } from "./chat-message.tsx";

export const FinishMessage = ({
  event,
  isFromPlanningAgent,
}: {
  event: ActionEvent;
  isFromPlanningAgent?: boolean;
}) => (
  <ChatMessage
    type="agent"
    message={readText(event.action.message).trim()}
    isFromPlanningAgent={isFromPlanningAgent}
    timestamp={event.timestamp}
  />
);
