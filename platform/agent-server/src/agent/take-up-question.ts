import { lastState } from "./last-state.ts";
import type { AgentSession } from "./agent-session.ts";
import { askUser, carryOut, findUnfinishedActions } from "./perform-action.ts";
import { mcpTools } from "./tools/mcp-tools.ts";
import { toolsFor } from "./tools/tools-for.ts";

/**
 * Goes on where the last server has ended while an action waited for the user's decision. What the
 * model wanted to do after it is lost, and up to the model to ask for again.
 */
export async function takeUpQuestion(session: AgentSession): Promise<"done" | "refused"> {
  const history = session.history();
  const isAsking = lastState(history, "execution_status") === "waiting_for_confirmation";
  const asked = isAsking && findUnfinishedActions(history).at(-1);
  if (!asked) return "done";
  if (!(await askUser(session, asked))) return "refused";
  await carryOut(session, asked, async () => {
    const own = await toolsFor(session);
    const tools = [...own, ...(await mcpTools(session, own))];
    const tool = tools.find(({ name }) => name === asked.tool_name);
    if (!tool) throw new Error(`There is no tool "${asked.tool_name}" any more.`);
    const { kind, ...input } = asked.action;
    const given = kind === "MCPToolAction" ? (input.data as typeof input) : input;
    return tool.prepare(given).run(session);
  });
  return "done";
}
