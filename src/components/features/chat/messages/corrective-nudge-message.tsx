/*
 * Shows the text of a message as a quiet note with an icon, without the actions and time of a
 * ChatMessage.
 */
import type { MessageEvent } from "@velquin/agent-server-client";
import { Info } from "lucide-react";
import { getMessageDisplayText } from "./message-display-text.ts";

export const CorrectiveNudgeMessage = ({ event }: { event: MessageEvent }) => (
  <p role="note" className="text-muted flex items-center gap-1.5 text-sm italic">
    <Info aria-hidden size={14} />
    {getMessageDisplayText(event)}
  </p>
);
