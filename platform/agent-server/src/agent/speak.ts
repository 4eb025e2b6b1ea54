import type { ConversationEvent, CriticResult, ThinkingBlock } from "@velquin/agent-server-client";
import type { AgentSession, NewEvent } from "./agent-session.ts";
import { messageText } from "./message-text.ts";

type Words = {
  id?: string;
  text: string;
  reasoning?: string;
  thinking_blocks?: ThinkingBlock[];
  critic_result?: CriticResult;
};

/** Adds a message of the agent, or of the user in whose name something is asked, to the conversation. */
export async function say(
  session: Pick<AgentSession, "append">,
  source: "agent" | "user",
  words: Words,
): Promise<void> {
  await session.append(message(source, source === "agent" ? "assistant" : "user", words));
}

/** Tells the agent something that the user did not say. */
export async function tell(
  session: Pick<AgentSession, "append">,
  text: string,
  id?: { id: string },
): Promise<void> {
  await session.append(message("environment", "user", { ...id, text }));
}

/** The chat leaves out what begins so. */
const NOTE = "[Note to the agent] ";

/** Tells the agent something that is of no use to the user. */
export const remind = (
  session: Pick<AgentSession, "append">,
  text: string,
  id?: { id: string },
): Promise<void> => tell(session, NOTE + text, id);

export const isReminder = (event: ConversationEvent): boolean =>
  event.source === "environment" && messageText(event).startsWith(NOTE);

/** For as long as nothing comes of a model that has failed and is asked once more. */
export function tellRetry(session: Pick<AgentSession, "send">): void {
  session.send({ type: "error", detail: "STATUS$LLM_RETRY", code: "LLMRetry" });
}

function message(
  source: "agent" | "user" | "environment",
  role: "assistant" | "user",
  { text, reasoning, thinking_blocks, ...more }: Words,
): NewEvent {
  return {
    ...more,
    kind: "MessageEvent",
    source,
    llm_message: {
      role,
      content: [{ type: "text", text }],
      ...(reasoning && { reasoning_content: reasoning }),
      ...(thinking_blocks?.length && { thinking_blocks }),
    },
    activated_skills: [],
    extended_content: [],
  };
}
