import { boundedOutput } from "../../../../server-kit/src/programs/bounded-output.ts";
import { describeResult } from "../../mcp/describe-result.ts";
import type { OfferedTool } from "../../mcp/keep-mcp-servers.ts";
import type { AgentSession } from "../agent-session.ts";
import { newCallId, untilAborted } from "../perform-action.ts";
import type { Tool } from "./tool.ts";

const MAX_OUTPUT_BYTES = 30_000;

/** Stands for the tool where no call has failed, but the way to a server. */
export const MCP_CONNECTION = "mcp_connection";

/** What the conversation's MCP servers offer at the moment, besides the agent's own tools. */
export async function mcpTools(session: AgentSession, own: readonly Tool[]): Promise<Tool[]> {
  if (!session.mcpServers) return [];
  const taken = new Set(own.map(({ name }) => name));
  const { offers, news } = await untilAborted(session.signal, session.mcpServers.look(taken));
  await tellOfServers(session, news);
  return offers.map(mcpTool);
}

/** Tells the user and the agent which servers can't be used. */
export async function tellOfServers(session: AgentSession, news: string[]): Promise<void> {
  for (const error of news) {
    const call = { tool_name: MCP_CONNECTION, tool_call_id: newCallId() };
    await session.append({ kind: "AgentErrorEvent", source: "agent", ...call, error });
  }
}

function mcpTool({ name, tool, call }: OfferedTool): Tool {
  return {
    name,
    description: tool.description ?? tool.title ?? "",
    parameters: tool.inputSchema,
    // Also where the server says that it only reads: its word is not the user's.
    harmless: false,
    runsAlone: !tool.annotations?.readOnlyHint,
    prepare: (input) => ({
      // Also names the tool where the call comes to nothing.
      action: { kind: "MCPToolAction", data: input, tool_name: tool.name },
      async run({ signal, mask }) {
        const result = await call(tool.name, input, signal);
        const output = boundedOutput(MAX_OUTPUT_BYTES);
        output.add(Buffer.from(mask().hide(describeResult(result))));
        return {
          kind: "MCPToolObservation",
          tool_name: tool.name,
          is_error: result.isError ?? false,
          content: [{ type: "text", text: output.text() }],
        };
      },
    }),
  };
}
