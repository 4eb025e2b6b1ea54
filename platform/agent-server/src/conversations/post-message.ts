/*
 * Turns what a user, or another conversation in his place, has written into an event and hands it
 * to the agent.
 */
import type { UserMessage } from "@velquin/agent-server-client";
import type { NewEvent } from "../agent/agent-session.ts";
import type { Conversation } from "./conversation.ts";

/** How a message of the user gets into a conversation. */
export type PostMessage = (conversation: Conversation, message: UserMessage) => Promise<void>;

export async function postMessage(
  conversation: Conversation,
  { content, run }: UserMessage,
  sender?: string,
): Promise<void> {
  const { agent } = await conversation.open();
  await agent.hear(messageEvent(content, sender));
  agent.titleSoon();
  // Only after `hear` is done, so that the agent wakes with the message in place. `relay` passes
  // false and nudges the agent itself.
  if (run) agent.wake();
}

export const messageEvent = (content: UserMessage["content"], sender?: string): NewEvent => ({
  kind: "MessageEvent",
  source: "user",
  llm_message: { role: "user", content },
  ...(sender && { sender }),
  activated_skills: [],
  extended_content: [],
});
