/*
 * Has a critic model score the agent's steps and turns a poor score into an instruction to go on.
 * rateWork asks for the verdict and returns it as fields for the step's event; findCriticism later
 * reads that rating back from the history, so it finds nothing unless the event was stored with
 * it. Both read their settings from the session's profile, and a failed rating doesn't stop the
 * run.
 */
import type { ConversationEvent, CriticResult } from "@velquin/agent-server-client";
import { z } from "zod";
import type { ModelAccess } from "../models/model-access.ts";
import type { AgentSession } from "./agent-session.ts";
import { askForVerdict } from "./ask-for-verdict.ts";
import { transcript } from "./transcript.ts";

/**
 * Blank text, a wrong type and a missing field all become null, so one bad setting doesn't make
 * the others unreadable.
 */
const text = z.string().trim().min(1).nullable().catch(null);

/** What an agent profile says of the critic that rates its agent's work. */
const Verification = z.object({
  critic_enabled: z.boolean().catch(false),
  critic_mode: text,
  enable_iterative_refinement: z.boolean().catch(false),
  critic_threshold: z.number().catch(0.6),
  max_refinement_iterations: z.number().catch(3),
  critic_server_url: text,
  critic_model_name: text,
  critic_api_key: text,
});

const verificationOf = ({ profile }: AgentSession) =>
  Verification.parse(profile?.verification ?? {});

/** The rating of the step that the agent is about to take, where its profile wants one. */
export async function rateWork(
  session: AgentSession,
  step: string,
  { isClosing }: { isClosing: boolean },
): Promise<{ critic_result?: CriticResult }> {
  const verification = verificationOf(session);
  if (!verification.critic_enabled) return {};
  // Other modes rate the closing step alone, which saves a model call on each step before it.
  if (!isClosing && verification.critic_mode !== "all_actions") return {};
  try {
    const access = await accessToCritic(session, verification);
    if (!access) return {};
    const question = `${transcript(session.history())}\n\nThe agent now says or does this:\n${step}\n\nYou are its critic. How far is what the user wanted reached, and sound?`;
    const { score, missing } = await askForVerdict(session, access, "critic", question);
    return { critic_result: { score, ...(missing && { metadata: { missing } }) } };
  } catch {
    // A stop by the user also lands here. It has to be thrown on, or the run would continue as if
    // just the rating had failed.
    session.signal.throwIfAborted();
    // The work is worth something without a rating.
    return {};
  }
}

async function accessToCritic(
  session: AgentSession,
  { critic_server_url, critic_model_name, critic_api_key }: z.infer<typeof Verification>,
): Promise<ModelAccess | null> {
  const own = await session.model();
  // Without a server of its own the critic uses the agent's access, at most under another model
  // name. If the agent has no model either, this gives null and the step goes unrated.
  if (!critic_server_url) return own && { ...own, model: critic_model_name ?? own.model };
  return session.llmProfiles.access({
    model: critic_model_name ?? own?.model ?? "critic",
    base_url: critic_server_url,
    api_key: critic_api_key,
  });
}

/** What the agent is told when it has closed with work that the critic finds too poor, else null. */
export function findCriticism(
  session: AgentSession,
  history: readonly ConversationEvent[],
  round: number,
): string | null {
  const { enable_iterative_refinement, critic_threshold, max_refinement_iterations } =
    verificationOf(session);
  // Rounds count from 1: with a maximum of 3, round 3 can still send the agent back and round 4
  // can't.
  if (!enable_iterative_refinement || round > max_refinement_iterations) return null;
  const closing = history.findLast(
    (event) =>
      event.source === "agent" && (event.kind === "MessageEvent" || event.kind === "ActionEvent"),
  );
  const rating = closing && "critic_result" in closing ? closing.critic_result : undefined;
  // A score equal to the threshold passes: at 0.6, 0.6 is enough and 0.59 is not. An unrated
  // closing step passes too, even if an earlier one was rated.
  if (!rating || rating.score >= critic_threshold) return null;
  const missing = z.string().safeParse(rating.metadata?.missing).data ?? "unknown";
  return `The goal is NOT yet complete (audit iteration ${round}/${max_refinement_iterations}). A critic finds the work lacking. Missing: ${missing}. Go on until it is done.`;
}
