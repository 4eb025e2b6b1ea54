import { create } from "zustand";
import { withDeveloperTools } from "./with-developer-tools.ts";

/** What the agent server reports of a goal that it works towards on its own. */
export type GoalStatusValue = {
  status: "running" | "complete" | "capped" | "interrupted";
  active: boolean;
  objective: string;
  iteration: number;
  max_iterations: number;
  /** How far the last audit found the goal reached, from 0 to 1. */
  verdict?: { score: number; missing?: string };
};

type GoalState = {
  statusByConversation: Readonly<Record<string, GoalStatusValue>>;
  setStatus: (conversationId: string, status: GoalStatusValue) => void;
};

export const useGoalStore = create<GoalState>()(
  withDeveloperTools(
    (set) => ({
      statusByConversation: {},
      setStatus: (conversationId, status) =>
        set(({ statusByConversation }) => ({
          statusByConversation: { ...statusByConversation, [conversationId]: status },
        })),
    }),
    { name: "GoalStore" },
  ),
);
