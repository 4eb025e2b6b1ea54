import { AgentFailure } from "../agent-failure.ts";
import type { AgentSession } from "./agent-session.ts";

type Budget = Pick<AgentSession, "request" | "spent">;

export const isSpent = ({ request, spent }: Budget): boolean =>
  Boolean(request.max_budget_per_run) && spent() >= (request.max_budget_per_run ?? 0);

/** The budget is for all that the conversation costs, over all its runs. */
export function checkBudget(session: Budget): void {
  if (!isSpent(session)) return;
  throw new AgentFailure(
    "MaxBudgetReached",
    `This conversation has used up its budget of $${session.request.max_budget_per_run}. Raise the budget in the settings, then send a message to go on.`,
  );
}
