import type { AuthProvider } from "@modelcontextprotocol/client";
import type { McpTestRequest, McpTestResponse } from "@velquin/agent-server-client";
import { openSecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";
import { withTimeLimit } from "../../../server-kit/src/with-time-limit.ts";
import { connectMcpServer, McpFailure } from "./connect-mcp-server.ts";
import { describeResult } from "./describe-result.ts";

type Options = { home: string; clientGone: AbortSignal; signIn?: AuthProvider | undefined };

/** Connects to an MCP server, asks for its tools, and calls one of them if it is told to. */
export async function probeMcpServer(
  { server, timeout = 15, tool_call }: McpTestRequest,
  { home, clientGone, signIn }: Options,
): Promise<McpTestResponse> {
  const stepMs = Math.min(timeout, 120) * 1000;
  const signal = withTimeLimit(clientGone, 2 * stepMs);
  const options = { home, mask: () => openSecretMask([]), signal, signIn };
  let close = async () => {};
  try {
    const connection = await connectMcpServer(
      { ...server, timeout: stepMs },
      { ...options, withinMs: stepMs },
    );
    close = connection.close;
    const tools = connection.tools().flatMap(({ name }) => name || []);
    if (!tool_call || !tools.includes(tool_call.name)) return { ok: true, tools };
    const result = await connection.call(tool_call.name, tool_call.arguments, signal);
    const tool_result = { text: describeResult(result), is_error: result.isError ?? false };
    return { ok: true, tools, tool_result };
  } catch (error) {
    const kind = error instanceof McpFailure ? error.kind : "connection";
    return {
      ok: false,
      error: error instanceof Error ? error.message : String(error),
      error_kind: signal.aborted ? "timeout" : kind,
    };
  } finally {
    await close();
  }
}
