import { compactId, type ConversationEvent } from "@velquin/agent-server-client";
import { messageText } from "../agent/message-text.ts";
import type { Conversation } from "./conversation.ts";
import { messageEvent, postMessage } from "./post-message.ts";

type Phrase = "Sent by" | "Update from";

/** The page makes the first line a link to the conversation that it is from. */
function write(phrase: Phrase, { record }: Conversation, text: string) {
  const { id, title } = record.info;
  const name = (title ?? "").replace(/[[\]\s]+/g, " ").trim() || "Conversation";
  const header = `[${phrase} [${name}](conversation:${compactId(id)})]`;
  return {
    content: [{ type: "text" as const, text: `${header}\n\n${text}` }],
    sender: `conversation:${id}`,
  };
}

/** What a conversation begins with that another one starts. */
export function taskFrom(from: Conversation, task: string) {
  const { content, sender } = write("Sent by", from, task);
  return messageEvent(content, sender);
}

/**
 * Tells one conversation of a project something in the name of another. False when it isn't read until
 * the user lets that one go on.
 */
export async function relay(
  phrase: Phrase,
  from: Conversation,
  to: Conversation,
  text: string,
): Promise<boolean> {
  const { content, sender } = write(phrase, from, text);
  await postMessage(to, { role: "user", content, run: false }, sender);
  const { agent } = await to.open();
  return agent.nudge();
}

/** What the agent has said last, or why it could not go on. */
export function closingWords(events: readonly ConversationEvent[]): string {
  const last = events.findLast(wordsOf);
  return last ? wordsOf(last) : "";
}

function wordsOf(event: ConversationEvent): string {
  if (event.kind === "ConversationErrorEvent") {
    const { detail, code } = event;
    // Only the page has the text to such a key.
    return /^[A-Z_]+\$[A-Z_]+$/.test(detail) ? `The language model has failed (${code}).` : detail;
  }
  if (event.kind === "ActionEvent" && event.action.kind === "FinishAction") {
    return String(event.action.message);
  }
  return event.source === "agent" ? messageText(event) : "";
}
