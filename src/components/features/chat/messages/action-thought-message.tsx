/*
 * Shows the thought that comes with an action as a message of the agent, and nothing at all when
 * the action has no thought text.
 */
import type { ActionEvent } from "@velquin/agent-server-client";
import { getThoughtText } from "../steps/event-texts.ts";
import { ChatMessage } from "./chat-message.tsx";

export function ActionThoughtMessage({
  event,
  isFromPlanningAgent,
}: {
  event: ActionEvent;
  isFromPlanningAgent?: boolean;
}) {
  const thought = getThoughtText(event);
  if (!thought) return null;
  return (
    <ChatMessage
      type="agent"
      message={thought}
      isFromPlanningAgent={isFromPlanningAgent}
      timestamp={event.timestamp}
    />
  );
}
