import type { UserMessage } from "@velquin/agent-server-client";
import type { NewEvent } from "../agent/agent-session.ts";
import { tellEndedPrograms } from "../agent/tell-ended-programs.ts";
import type { Conversation } from "./conversation.ts";

/** How a message of the user gets into a conversation. */
export type PostMessage = (conversation: Conversation, message: UserMessage) => Promise<void>;

export async function postMessage(
  conversation: Conversation,
  { content, run }: UserMessage,
  sender?: string,
): Promise<void> {
  const { feed, agent } = await conversation.open();
  // Before it, since a model answers what comes last.
  await tellEndedPrograms({
    history: () => feed.events,
    append: async (event) => feed.append(event),
  });
  feed.append(messageEvent(content, sender));
  agent.titleSoon();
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
