/*
 * Sends the caller's question with a demand for JSON, cuts the JSON out of the reply and checks it
 * against Verdict.
 */
import type { z } from "zod";
import type { ModelAccess } from "../models/model-access.ts";
import { asPrompt } from "../models/model-answer.ts";
import type { AgentSession } from "./agent-session.ts";
import { callModel } from "./call-model.ts";
import { AgentFailure } from "../agent-failure.ts";
import { Verdict } from "./goal-update.ts";
import { tellRetry } from "./speak.ts";

/** Has a model judge the work of a conversation. */
export async function askForVerdict(
  session: AgentSession,
  access: ModelAccess,
  usageId: string,
  question: string,
): Promise<z.infer<typeof Verdict>> {
  const content = `${question}\n\nTrust results of tools, not claims. Answer with JSON alone: {"score": from 0 to 1 how far this is reached, "missing": "what is missing, or empty"}`;
  const { text } = await callModel(session, access, usageId, {
    prompt: asPrompt(content),
    onRetry: () => tellRetry(session),
  });
  try {
    // Words around the JSON are dropped by taking the first { to the last }. Without braces this
    // is slice(-1, 0), an empty text, which JSON.parse refuses.
    return Verdict.parse(JSON.parse(text.slice(text.indexOf("{"), text.lastIndexOf("}") + 1)));
  } catch {
    // Failures of callModel arise outside the try and reach the caller unchanged.
    throw new AgentFailure(
      "GoalJudgeError",
      "The model gave no verdict on the goal. Resume it to try again.",
    );
  }
}
