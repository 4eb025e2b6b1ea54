import type { AgentSession } from "./agent-session.ts";
import { callModel } from "./call-model.ts";
import { rehearsedReply } from "./rehearsal/rehearsed-reply.ts";
import { transcript } from "./transcript.ts";

const INSTRUCTION =
  "You are the software engineer of the conversation below. While the work goes on, the user asks you something on the side. Answer briefly from what you know; you cannot use tools now.";

/** Answers a question about the conversation without a trace in it. */
export async function askAgent(session: AgentSession, question: string): Promise<string> {
  const content = `${transcript(session.history())}\n\nThe question: ${question}`;
  if (session.external) return session.external.ask(session, `${INSTRUCTION}\n\n${content}`);
  const access = await session.model();
  if (!access) return rehearsedReply(question);
  const { text } = await callModel(session, access, "ask_agent", {
    messages: [
      { role: "system", content: INSTRUCTION },
      { role: "user", content },
    ],
  });
  return text;
}
