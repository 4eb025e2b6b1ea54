import {
  MCPClient,
  type McpOAuthStartResponse,
  type McpOAuthStatus,
  type McpTestRequest,
  type McpTestResponse,
  type McpTestServer,
} from "@velquin/agent-server-client";
import { getAgentServerClientOptions, normalizeHost } from "#/api/agent-server-config.ts";
import { type ActiveBackend, isNoBackend } from "#/api/backend-registry/backend.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { defineService } from "#/api/connect.ts";
import { headersFromMcpAuth } from "#/api/settings/cloud-mcp-config.ts";
import { openSignInWindow, type SignInWindow } from "#/utils/backends/open-sign-in-window.ts";
import { compact } from "#/utils/data/compact.ts";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import type { InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";
import { getCheckResult, getCredentialCheck } from "#/utils/extensions/mcp-credential-check.ts";
import { redactMcpSecrets } from "#/utils/extensions/redact-mcp-secrets.ts";
import { redactError } from "./redact-error.ts";
import { restoreMcpCredentials } from "./restore-mcp-credentials.ts";
import { signInToMcpServer } from "./sign-in-to-mcp-server.ts";

const DEFAULT_STEP_SECONDS = 15;
/** The first start of a program through npx may have to download it. */
const PROGRAM_STEP_SECONDS = 60;
const MAX_STEP_SECONDS = 120;
const CLOUD_START_SECONDS = 35;
/** The server may first have to connect, which can take the longest step. */
const SIGN_IN_REQUEST_MS = (MAX_STEP_SECONDS + 5) * 1000;

/** Seconds for each step of a test; nothing leaves it to the backend. */
function getStepSeconds(server: InstalledMcpServer): number | undefined {
  if (server.type === "stdio") return PROGRAM_STEP_SECONDS;
  const { auth, timeout: milliseconds = 0 } = server;
  if (auth?.strategy === "oauth2") return MAX_STEP_SECONDS;
  return milliseconds > 0 ? Math.min(milliseconds / 1000, MAX_STEP_SECONDS) : undefined;
}

function toTestServer(server: InstalledMcpServer): McpTestServer {
  if (server.type === "stdio") {
    const { type, command, args, env } = server;
    return dropUndefined({ type, command, args, env: compact(env) });
  }
  const { type, url, headers, auth } = server;
  const remoteType = type === "sse" ? type : "http";
  return dropUndefined({ type: remoteType, url, headers: compact(headers), auth });
}

const buildRequest = (server: InstalledMcpServer): McpTestRequest =>
  dropUndefined({
    server: toTestServer(server),
    // By its settings key a cloud finds what the page only knows masked.
    name: server.id || server.name || undefined,
    timeout: getStepSeconds(server),
    tool_call: getCredentialCheck(server),
  });

function onAgentServer(agentServer: ActiveBackend) {
  const { backend } = agentServer;
  const openClient = (timeout?: number) =>
    new MCPClient(getAgentServerClientOptions({ ...backend, timeout }));
  return {
    restoreCredentials: (server: InstalledMcpServer) => restoreMcpCredentials(server, agentServer),

    testServer: (server: InstalledMcpServer): Promise<McpTestResponse> =>
      openClient().testServer(buildRequest(server)),

    async startSignIn(server: InstalledMcpServer): Promise<McpOAuthStartResponse> {
      if (isNoBackend(backend)) {
        throw new Error("OAuth authorization requires a reachable local backend.");
      }
      return openClient(SIGN_IN_REQUEST_MS).startOAuth({
        ...buildRequest(server),
        callback_base_url: normalizeHost(backend.host),
      });
    },

    getSignInStatus: (jobId: string): Promise<McpOAuthStatus> => openClient().getOAuthStatus(jobId),
  };
}

/** A cloud keeps credentials as headers, and restores what is masked among them. */
function toCloudTestServer(server: InstalledMcpServer): InstalledMcpServer {
  if (server.type === "stdio" || !server.auth) return server;
  const credential = headersFromMcpAuth(server.auth);
  if (!credential) return server;
  return { ...server, headers: { ...server.headers, ...credential }, auth: undefined };
}

function onCloud(cloud: ActiveBackend): ReturnType<typeof onAgentServer> {
  const send = <Answer>(path: string, body: McpTestRequest, timeoutSeconds: number) =>
    callCloudProxy<Answer>({
      ...cloud,
      method: "POST",
      path: `/api/v1/mcp/${path}`,
      body,
      timeoutSeconds,
    });
  return {
    restoreCredentials: async (server) => server,

    async testServer(server) {
      // A cloud starts no programs for a test.
      if (server.type === "stdio") return { ok: true, tools: [] };
      const request = { ...buildRequest(server), server: toTestServer(toCloudTestServer(server)) };
      // It connects first and then calls a tool.
      const seconds = 2 * (request.timeout ?? DEFAULT_STEP_SECONDS) + 5;
      return send("test", request, seconds);
    },

    startSignIn: (server) => send("oauth/start", buildRequest(server), CLOUD_START_SECONDS),

    getSignInStatus: (jobId) =>
      callCloudProxy({
        ...cloud,
        method: "GET",
        path: `/api/v1/mcp/oauth/status/${encodePathSegment(jobId)}`,
      }),
  };
}

type SignInOptions = {
  /** Ends the wait for the user, of whom nobody can tell whether he has closed the window. */
  signal?: AbortSignal;
  openWindow?: () => SignInWindow;
};

/** Tries MCP servers. What it tells, errors included, holds none of their secrets. */
export const McpService = defineService((active) => {
  const calls = active.backend.kind === "cloud" ? onCloud(active) : onAgentServer(active);

  async function judge(
    server: InstalledMcpServer,
    ask: (restored: InstalledMcpServer) => Promise<McpTestResponse>,
  ): Promise<McpTestResponse> {
    const restored = await calls.restoreCredentials(server);
    const redact = (text: string) => redactMcpSecrets(text, server, restored);
    const response = await ask(restored).catch((error: unknown) => {
      throw redactError(error, redact);
    });
    if (!response.ok) return { ...response, error: redact(response.error) };
    const refusal = getCheckResult(server, response);
    if (refusal?.is_error) {
      const error = redact(refusal.text) || "tool call failed";
      return { ok: false, error, error_kind: "credentials" };
    }
    const { tool_result: result } = response;
    return {
      ...response,
      ...(result && { tool_result: { ...result, text: redact(result.text) } }),
    };
  }

  return {
    testServer: (server: InstalledMcpServer) => judge(server, calls.testServer),

    /** To be called while the user's press is handled, or browsers open no window. */
    authorizeOAuth(
      server: InstalledMcpServer,
      { signal, openWindow = openSignInWindow }: SignInOptions = {},
    ) {
      const signInWindow = openWindow();
      // Still blank, it would later ask for a sign-in that is of no use.
      signal?.addEventListener("abort", signInWindow.close);
      return judge(server, (restored) =>
        signInToMcpServer(
          { start: () => calls.startSignIn(restored), getStatus: calls.getSignInStatus },
          signInWindow,
          signal,
        ),
      );
    },
  };
});
