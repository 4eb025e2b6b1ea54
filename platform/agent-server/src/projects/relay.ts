import { compactId, type ConversationEvent } from "@velquin/agent-server-client";
import { messageText } from "../agent/message-text.ts";
import type { Conversation } from "../conversations/conversation.ts";
import { postMessage } from "../conversations/post-message.ts";

/**
 * Tells one conversation of a project something in the name of another. The page makes the first line
 * a link to that one. False when it isn't read yet: whom the user has stopped, only the user lets go on.
 */
export async function relay(
  phrase: "Sent by" | "Update from",
  from: Conversation,
  to: Conversation,
  text: string,
): Promise<boolean> {
  const { id, title } = from.record.info;
  const name = (title ?? "").replace(/[[\]\s]+/g, " ").trim() || "Conversation";
  const header = `[${phrase} [${name}](conversation:${compactId(id)})]`;
  const run = to.record.info.execution_status !== "paused";
  const content = [{ type: "text" as const, text: `${header}\n\n${text}` }];
  await postMessage(to, { role: "user", content, run }, `conversation:${id}`);
  return run;
}

/** What the agent has said last, or why it could not go on. */
export function closingWords(events: readonly ConversationEvent[]): string {
  const last = events.findLast(wordsOf);
  return last ? wordsOf(last) : "";
}

function wordsOf(event: ConversationEvent): string {
  if (event.kind === "ConversationErrorEvent") return event.detail;
  if (event.kind === "ActionEvent" && event.action.kind === "FinishAction") {
    return String(event.action.message);
  }
  return event.source === "agent" ? messageText(event) : "";
}
