/*
 * Shows the agent's closing message as a chat message of type agent, with its reactions inside and
 * the critic's result, if there is one, below it as a sibling. A later edit replaces the text that
 * the event itself carries.
 */
import type { ActionEvent } from "@velquin/agent-server-client";
import { readText } from "#/utils/conversations/tool-record.ts";
import { ChatMessage } from "./chat-message.tsx";
import { CriticResult } from "./critic-result.tsx";
import { MessageEditedMarker } from "./message-edited-marker.tsx";
import { useEditedMessageText } from "./message-notes.ts";
import { ReactionBar } from "./reaction-bar.tsx";

/** What the agent says at the end of its work. */
export function FinishMessage({
  event,
  isFromPlanningAgent,
}: {
  event: ActionEvent;
  isFromPlanningAgent?: boolean;
}) {
  // Undefined means that nobody has edited the message. An edit to an empty text still counts,
  // since neither check below treats an empty string as missing.
  const editedText = useEditedMessageText(event.id);
  return (
    <>
      <ChatMessage
        type="agent"
        message={editedText ?? readText(event.action.message).trim()}
        isFromPlanningAgent={isFromPlanningAgent}
        timestamp={event.timestamp}
      >
        {editedText !== undefined && <MessageEditedMarker />}
        <ReactionBar eventId={event.id} author="agent" isFromPlanningAgent={isFromPlanningAgent} />
      </ChatMessage>
      {event.critic_result && <CriticResult criticResult={event.critic_result} />}
    </>
  );
}
