import {
  type AuthProvider,
  type CallToolResult,
  Client,
  type JSONRPCMessage,
  ProtocolError,
  SdkError,
  SdkErrorCode,
  SdkHttpError,
  StreamableHTTPClientTransport,
  type Tool,
} from "@modelcontextprotocol/client";
import { setTimeout as sleep } from "node:timers/promises";
import { isTooDeep } from "../../../server-kit/src/json/is-too-deep.ts";
import type { SecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";
import { VERSION } from "../http/information-routes.ts";
import { describeError } from "./describe-error.ts";
import type { McpServerSetup } from "./mcp-server-setup.ts";
import { openTransport } from "./open-transport.ts";
import { SignInProblem } from "./sign-in/sign-in-problem.ts";

/** The first start may have to download the program. */
const CONNECT_WITHIN_MS = 120_000;
const ANSWER_WITHIN_MS = 120_000;
/** However often it says that it is getting on. */
const ANSWER_AT_LAST_MS = 3_600_000;
const LONGEST_TIMER_MS = 2 ** 31 - 1;
const STILL_THERE_MS = 10_000;
const LEAVE_WITHIN_MS = 1000;
/** So much may come for one request. */
const MAX_BYTES = 32 * 1024 * 1024;
const MAX_REASON_LENGTH = 2000;

export type McpConnection = {
  /** What the server offers at the moment. */
  tools: () => readonly Tool[];
  call: (
    tool: string,
    input: Record<string, unknown>,
    signal: AbortSignal,
  ) => Promise<CallToolResult>;
  isOpen: () => boolean;
  close: () => Promise<void>;
};

/** Tells the agent in a sentence what went wrong with a server. */
export class McpFailure extends Error {
  readonly kind: "connection" | "timeout" | "credentials" | SignInProblem["kind"];

  constructor(message: string, kind: McpFailure["kind"]) {
    super(message);
    this.kind = kind;
  }
}

type Options = {
  home: string;
  mask: () => SecretMask;
  /** Ends the connection. */
  signal: AbortSignal;
  /** For each step of the greeting. */
  withinMs?: number;
  signIn?: AuthProvider | undefined;
};

/** Connects to an MCP server. Whatever goes wrong, then or later, becomes an `McpFailure`. */
export async function connectMcpServer(
  server: McpServerSetup,
  { home, mask, signal, withinMs = CONNECT_WITHIN_MS, signIn }: Options,
): Promise<McpConnection> {
  const stop = new AbortController();
  let received = 0;
  let fault: string | null = null;
  let isOpen = true;
  let tools: readonly Tool[] = [];

  const client = new Client(
    { name: "agent-tavrel", title: "Agent Tavrel", version: VERSION },
    {
      logger: {},
      listChanged: { tools: { onChanged: (_, changed) => (tools = changed ?? tools) } },
    },
  );
  const { transport, describeEnd } = openTransport(server, {
    home,
    mask: mask(),
    signal: stop.signal,
    signIn,
    onBytes(count) {
      received += count;
      if (received <= MAX_BYTES) return;
      fault = `It has sent more than ${MAX_BYTES / 1024 / 1024} MB for one request.`;
      void close();
      throw new Error(fault);
    },
  });
  client.onclose = () => (isOpen = false);
  // Before the client sees them, whose own checks would fail, and take the other tools with them.
  transport.onmessage = unnameDeepTools;

  let closing: Promise<void> | undefined;
  const closeNow = async () => {
    isOpen = false;
    if (transport instanceof StreamableHTTPClientTransport) {
      // Lets the server forget the session; it will in time, should it not hear of this.
      await Promise.race([transport.terminateSession().catch(() => {}), sleep(LEAVE_WITHIN_MS)]);
    }
    await client.close();
    stop.abort();
  };
  const close = () => (closing ??= closeNow());

  function explain(error: unknown, timeoutMs: number): McpFailure {
    const isLate = error instanceof SdkError && error.code === SdkErrorCode.RequestTimeout;
    const reason =
      fault ??
      (isLate ? `It gave no answer within ${timeoutMs / 1000} seconds.` : describeError(error));
    const text = mask().hide(`${reason.replace(/[^.!?]$/, "$&.")} ${describeEnd()}`.trim());
    const isRefused = error instanceof SdkHttpError && [401, 403].includes(error.status ?? 0);
    const kind = isLate ? "timeout" : isRefused ? "credentials" : "connection";
    return new McpFailure(
      text.slice(0, MAX_REASON_LENGTH),
      error instanceof SignInProblem ? error.kind : kind,
    );
  }

  async function call(
    tool: string,
    input: Record<string, unknown>,
    callSignal: AbortSignal,
  ): Promise<CallToolResult> {
    received = 0;
    const timeout = Math.min(
      server.timeout === 0 ? Infinity : (server.timeout ?? ANSWER_WITHIN_MS),
      LONGEST_TIMER_MS,
    );
    try {
      // Not by way of `callTool`, which runs patterns of the server over what the server has sent.
      return await client.request(
        { method: "tools/call", params: { name: tool, arguments: input } },
        {
          signal: callSignal,
          timeout,
          onprogress: () => {},
          resetTimeoutOnProgress: true,
          maxTotalTimeout: Math.max(timeout, ANSWER_AT_LAST_MS),
        },
      );
    } catch (error) {
      callSignal.throwIfAborted();
      const failure = explain(error, timeout);
      if (isOpen && !(error instanceof ProtocolError)) {
        // Whether only this call fails shows in a smaller question. Nobody waits twice for a slow server.
        const check = client.ping({ timeout: STILL_THERE_MS }).catch(close);
        if (failure.kind !== "timeout") await check;
      }
      throw failure;
    }
  }

  signal.addEventListener("abort", () => void close(), { once: true });
  try {
    const limits = { timeout: withinMs, signal };
    await client.connect(transport, limits);
    ({ tools } = await client.listTools(undefined, limits));
    return { tools: () => tools, call, isOpen: () => isOpen, close };
  } catch (error) {
    await close();
    throw explain(error, withinMs);
  }
}

/** Nothing can be made of a tool that is nested too deeply. Without a name it is left out, but counted. */
function unnameDeepTools(message: JSONRPCMessage): void {
  if (!("result" in message) || !Array.isArray(message.result.tools)) return;
  message.result.tools = message.result.tools.map((tool: unknown) =>
    isTooDeep(tool) ? { name: "", inputSchema: { type: "object" } } : tool,
  );
}
