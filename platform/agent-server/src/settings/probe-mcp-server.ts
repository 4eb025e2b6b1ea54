/*
 * Tries out an MCP server for the user: it opens the fitting transport, connects, lists the tools
 * and may call one. Failures on the way come back as an answer with `ok: false` rather than as an
 * exception. One signal limits the whole attempt and ends it early if the client goes away. What a
 * local process writes to its error output is collected meanwhile, as it often explains a failed
 * start better than the error does.
 */
import {
  Client,
  SdkError,
  SdkErrorCode,
  SdkHttpError,
  SSEClientTransport,
  StreamableHTTPClientTransport,
  type Transport,
} from "@modelcontextprotocol/client";
import { getDefaultEnvironment, StdioClientTransport } from "@modelcontextprotocol/client/stdio";
import type {
  McpAuthCredential,
  McpTestRequest,
  McpTestResponse,
  McpTestServer,
} from "@velquin/agent-server-client";

/** Connects to an MCP server, asks for its tools, and calls one of them if it is told to. */
export async function probeMcpServer(
  { server, timeout = 15, tool_call }: McpTestRequest,
  clientGone: AbortSignal,
): Promise<McpTestResponse> {
  // The timeout comes in seconds and is capped: 15 gives 15,000 ms, 300 gives 120,000 ms. It holds
  // for each request, and all of them together get twice as much.
  const stepMs = Math.min(timeout, 120) * 1000;
  const signal = AbortSignal.any([clientGone, AbortSignal.timeout(2 * stepMs)]);
  const limits = { timeout: stepMs, signal };
  const client = new Client({ name: "agent-server", version: "1.69.0" });
  let complaints = "";
  try {
    const transport = openTransport(server, signal, (text) => {
      // Keeps only the end, so a chatty process can't fill the memory.
      complaints = (complaints + text).slice(-10_000);
    });
    await client.connect(transport, limits);
    const { tools } = await client.listTools({}, limits);
    const names = tools.map(({ name }) => name);
    // A tool that the server doesn't offer isn't called. The connection works, so the answer is
    // still `ok`, only without a `tool_result`.
    if (!tool_call || !names.includes(tool_call.name)) return { ok: true, tools: names };
    // An error inside the tool is no failure of the connection and is passed on as `is_error`.
    const { content, isError = false } = await client.callTool(tool_call, limits);
    // Parts that aren't text, such as images, leave an empty line.
    const text = content.map((part) => (part.type === "text" ? part.text : "")).join("\n");
    return { ok: true, tools: names, tool_result: { text, is_error: isError } };
  } catch (error) {
    // A single request that ran out of time shows in the error, the end of the whole attempt in
    // the signal. That signal also fires when the client has gone, so this counts as a timeout
    // too.
    const isLate = error instanceof SdkError && error.code === SdkErrorCode.RequestTimeout;
    return {
      ok: false,
      error: [describe(error), ...complaints.trim().split("\n").slice(-5)].join("\n").trim(),
      error_kind: isLate || signal.aborted ? "timeout" : "connection",
    };
  } finally {
    // Runs after success as well, and before the answer is handed over, so no connection or
    // process outlives the probe.
    await client.close();
  }
}

function openTransport(
  server: McpTestServer,
  signal: AbortSignal,
  onComplaint: (text: string) => void,
): Transport {
  if (server.type === "stdio") {
    const { command, args, env } = server;
    // The process gets the default environment of the MCP client rather than that of this server;
    // entries of `env` win over it.
    const transport = new StdioClientTransport({
      command,
      args,
      env: { ...getDefaultEnvironment(), ...env },
      stderr: "pipe",
    });
    transport.stderr?.on("data", (data: Buffer) => onComplaint(data.toString()));
    return transport;
  }
  // Credentials are spread last and replace a header of the same name.
  const options = {
    requestInit: { headers: { ...server.headers, ...credentialHeaders(server.auth) } },
    // The limits of the client's requests don't reach the opening of an event stream.
    fetch: (url: string | URL, init?: RequestInit) =>
      fetch(url, {
        ...init,
        signal: AbortSignal.any([signal, ...(init?.signal ? [init.signal] : [])]),
      }),
  };
  const url = new URL(server.url);
  return server.type === "sse"
    ? new SSEClientTransport(url, options)
    : new StreamableHTTPClientTransport(url, options);
}

/**
 * Turns each kind of credential into request headers; without any, the result is empty.
 */
export function credentialHeaders(auth: McpAuthCredential | undefined): Record<string, string> {
  switch (auth?.strategy) {
    case "api_key":
      // A key goes bare into a header of its own, but as a bearer token into `Authorization`,
      // which is also the default.
      return auth.header_name && auth.header_name !== "Authorization"
        ? { [auth.header_name]: auth.value }
        : { Authorization: `Bearer ${auth.value}` };
    case "bearer":
      return { Authorization: `Bearer ${auth.value}` };
    case "basic": {
      const credentials = Buffer.from(`${auth.username}:${auth.password}`).toString("base64");
      return { Authorization: `Basic ${credentials}` };
    }
    case "header":
      return auth.headers;
    case "oauth2": {
      const token = auth.state?.tokens?.access_token;
      // Before a sign-in there is no token, and the request goes out without the header.
      return typeof token === "string" ? { Authorization: `Bearer ${token}` } : {};
    }
    default:
      return {};
  }
}

/**
 * Picks the message that helps most: the HTTP status if there was an answer, otherwise the cause
 * below the error.
 */
function describe(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  if (error instanceof SdkHttpError) return `HTTP ${error.status}: ${error.message}`;
  // The fetch facility hides the reason, such as a refused connection, in the cause.
  return error.cause instanceof Error ? error.cause.message : error.message;
}
