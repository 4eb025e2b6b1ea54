/*
 * Defines the state of a goal and wraps it in an event for the clients, with zod schemas from
 * which the type is derived.
 */
import { z } from "zod";
import type { NewEvent } from "./agent-session.ts";

export const Verdict = z.object({
  /** From 0 to 1. */
  score: z.number().min(0).max(1),
  missing: z.string().optional(),
});

export const GoalState = z.object({
  status: z.enum(["running", "complete", "capped", "interrupted"]),
  objective: z.string(),
  iteration: z.number(),
  max_iterations: z.number(),
  verdict: Verdict.optional(),
});
export type GoalState = z.infer<typeof GoalState>;

/** Tells the clients how far a goal has come. */
export function goalUpdate(state: GoalState): NewEvent {
  // `active` follows from the status, so "capped" and "interrupted" both give false.
  return {
    kind: "ConversationStateUpdateEvent",
    source: "environment",
    key: "goal",
    value: { ...state, active: state.status === "running" },
  };
}
