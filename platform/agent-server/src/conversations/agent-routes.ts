/*
 * Turns POST requests under a conversation's path into calls on that conversation's agent. One
 * helper builds the routes: it reads the body, finds and opens the conversation, and only then
 * runs the action that belongs to the path. What the action returns becomes the response, and an
 * action that returns nothing is answered with a plain success.
 */
import { z } from "zod";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import type { ApiRequest, Route } from "../../../server-kit/src/http/route.ts";
import type { AgentDesk } from "./agent-desk.ts";
import type { ConversationStore } from "./conversation-store.ts";
import { findConversation } from "./find-conversation.ts";

/**
 * Trimming comes before the length check, so a question of nothing but blanks is refused.
 */
const Question = z.object({ question: z.string().trim().min(1) });
const Decision = z.object({ accept: z.boolean(), action_id: z.string().optional() });
const Goal = z.object({
  objective: z.string().trim().min(1),
  max_iterations: z.number().int().min(1).optional(),
});

/** What the user can have the agent do besides answering a message. */
export function agentRoutes(store: ConversationStore): Route[] {
  const order = (path: string, give: (agent: AgentDesk, request: ApiRequest) => unknown): Route =>
    jsonRoute("POST", `/api/conversations/:id/${path}`, async (request) => {
      // Read first, because an agent that waits for a slow client might be closed as unused.
      await request.json();
      const { agent } = await findConversation(store, request).open();
      // Only null and undefined are replaced, so an action in braces without a return, such as the
      // one for "goal", gives `{ success: true }`.
      return (await give(agent, request)) ?? { success: true };
    });

  return [
    order("run", (agent) => agent.wake()),
    order("interrupt", (agent) => agent.pause()),
    order("pause", (agent) => agent.pause()),
    order("ask_agent", async (agent, request) => {
      const { question } = await readBody(request, Question);
      return { response: await agent.ask(question) };
    }),
    order("confirmation", async (agent, request) => {
      const { accept, action_id } = await readBody(request, Decision);
      // Without an `action_id` the decision names no particular action, and `undefined` is passed
      // on.
      agent.decide(accept, action_id);
    }),
    order("goal", async (agent, request) => {
      const { objective, max_iterations } = await readBody(request, Goal);
      agent.startGoal({ objective, maxIterations: max_iterations });
    }),
    order("goal/stop", (agent) => agent.stopGoal()),
    order("goal/resume", (agent) => agent.resumeGoal()),
    order("condense", (agent) => agent.condense()),
  ];
}
