/*
 * Flattens the history into one text with the question at its end and returns the model's answer.
 * Neither is added to the history here; callModel gets "ask_agent" as the id for usage.
 */
import { asPrompt } from "../models/model-answer.ts";
import type { AgentSession } from "./agent-session.ts";
import { callModel } from "./call-model.ts";
import { rehearsedReply } from "./rehearsal/rehearsed-reply.ts";
import { transcript } from "./transcript.ts";

/** Answers a question about the conversation without a trace in it. */
export async function askAgent(session: AgentSession, question: string): Promise<string> {
  const access = await session.model();
  // With no model to call, callModel is never reached, so nothing is recorded.
  if (!access) return rehearsedReply(question);
  const { text } = await callModel(session, access, "ask_agent", {
    prompt: [
      {
        role: "system",
        content:
          "You are the software engineer of the conversation below. While the work goes on, the user asks you something on the side. Answer briefly from what you know; you cannot use tools now.",
      },
      ...asPrompt(`${transcript(session.history())}\n\nThe question: ${question}`),
    ],
  });
  return text;
}
