import type { AgentSession } from "./agent-session.ts";
import { askForVerdict } from "./ask-for-verdict.ts";
import { type GoalState, goalUpdate } from "./goal-update.ts";
import { lastGoal } from "./last-state.ts";
import { endWith, workThrough } from "./run-agent.ts";
import { say, tell } from "./speak.ts";
import { transcript } from "./transcript.ts";

const DEFAULT_ITERATIONS = 10;
const GOOD_ENOUGH = 0.95;

/** Lets the agent work in rounds until a judge finds the objective reached. */
export async function runGoal(
  session: AgentSession,
  goal: { objective: string; maxIterations?: number | undefined },
): Promise<void> {
  const { objective, maxIterations = DEFAULT_ITERATIONS } = goal;
  const last = lastGoal(session.history());
  const resumes = last?.status === "interrupted" && last.objective === objective;
  let iteration = resumes ? last.iteration : 1;
  const report = (status: GoalState["status"], verdict?: GoalState["verdict"]) =>
    session.append(
      goalUpdate({ status, objective, iteration, max_iterations: maxIterations, verdict }),
    );

  await report("running");
  if (resumes) {
    await tell(session, `Resuming a goal that was paused or interrupted. The goal: ${objective}`);
  } else {
    await say(session, "user", { text: objective });
  }

  for (;;) {
    let status = await workThrough(session);
    let verdict: GoalState["verdict"];
    if (status === "finished") {
      try {
        verdict = await judge(session, objective, iteration);
      } catch (error) {
        status = await endWith(session, error);
      }
    }
    if (!verdict) {
      // A conversation that is being deleted takes no more events, and needs none.
      await report("interrupted").catch(() => {});
      if (!session.signal.aborted) await session.setStatus(status);
      return;
    }
    const isComplete = verdict.score >= GOOD_ENOUGH;
    if (isComplete || iteration >= maxIterations) {
      await report(isComplete ? "complete" : "capped", verdict);
      await session.setStatus("finished");
      return;
    }
    await tell(
      session,
      `The goal is NOT yet complete (audit iteration ${iteration}/${maxIterations}). Missing: ${verdict.missing ?? "unknown"}. Go on until it is reached: ${objective}`,
    );
    iteration += 1;
    await report("running", verdict);
  }
}

async function judge(
  session: AgentSession,
  objective: string,
  iteration: number,
): Promise<GoalState["verdict"]> {
  const access = await session.model();
  if (!access) {
    return iteration > 1 ? { score: 1 } : { score: 0.5, missing: "a second round, to show one" };
  }
  const question = `${transcript(session.history())}\n\nYou audit the work above. Its goal: ${objective}`;
  return askForVerdict(session, access, "goal_judge", question);
}
