import type { IncomingMessage, ServerResponse } from "node:http";
import type { Duplex } from "node:stream";
import { createProxyHandlers, rewriteJsonResponse } from "../../proxy-utils.ts";
import type { DravTunnelBridge } from "../drav-tunnel-bridge.ts";
import { confineAnswer } from "./confine-answer.ts";
import { Refusal } from "./refusal.ts";
import { originOf } from "./request-origin.ts";

export const SESSIONS_PREFIX = "/drav/sessions/";

const REWRITE_LIMIT = 8 * 1024 * 1024;

/**
 * They belong to the page's origin and are none of the sandbox's business. Browsers add "authorization"
 * to every request when a proxy in front of this server asks for a password.
 */
const PAGE_HEADERS = ["authorization", "cookie", "x-session-api-key", "origin", "referer"];

/** How the agent server knows itself, when a conversation's path follows. */
const OWN_ADDRESS = /^https?:\/\/[^/?#]+(\/[^?#]*?)??(?=\/api\/conversations([/?#]|$))/i;

/** Where the page reaches the agent server of a session. */
export function sessionAddressOf(request: IncomingMessage, sessionId: string): string {
  return originOf(request) + SESSIONS_PREFIX + encodeURIComponent(sessionId);
}

function parseSessionPath(url: string): { sessionId: string; path: string } {
  const below = url.slice(SESSIONS_PREFIX.length);
  const end = below.search(/[/?#]|$/);
  const path = below.slice(end);
  let sessionId: string;
  try {
    sessionId = decodeURIComponent(below.slice(0, end));
  } catch {
    throw new Refusal(400, "malformed session id in path");
  }
  if (!sessionId) throw new Refusal(404, "not found");
  return { sessionId, path: path.startsWith("/") ? path : `/${path}` };
}

/**
 * The agent server tells the page where a conversation's events are, by the address that it knows
 * itself under. That one leads into the sandbox.
 */
function rewriteAgentServerUrls(value: unknown, address: string, field = ""): unknown {
  if (typeof value === "string") {
    return field === "conversation_url" ? value.replace(OWN_ADDRESS, () => address) : value;
  }
  if (Array.isArray(value))
    return value.map((item) => rewriteAgentServerUrls(item, address, field));
  if (typeof value !== "object" || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, member]) => [
      name,
      rewriteAgentServerUrls(member, address, name),
    ]),
  );
}

/** Leads requests of the page to the agent servers behind the open tunnels. */
export function createSessionProxy({ getTunnel }: Pick<DravTunnelBridge, "getTunnel">) {
  const sockets = new Set<Duplex>();
  const track = (socket: Duplex) => {
    sockets.add(socket);
    socket.on("close", () => sockets.delete(socket));
  };
  const proxy = createProxyHandlers({
    label: "drav-web",
    // Agents may think for long without a word.
    timeout: 0,
    proxyTimeout: 0,
    xfwd: false,
    errorBody: (reason) => ({
      contentType: "application/json",
      body: JSON.stringify({ error: { message: `upstream request failed: ${reason}` } }),
    }),
    onProxySocket: track,
  });

  /** Turns the request into one for the sandbox. */
  const enterSession = (request: IncomingMessage) => {
    const { sessionId, path } = parseSessionPath(request.url ?? "");
    // Asked each time: another program may have taken the port of a tunnel that has ended.
    const tunnel = getTunnel(sessionId);
    if (tunnel?.status !== "connected") {
      throw new Refusal(409, `session ${sessionId} is not connected`);
    }
    const address = sessionAddressOf(request, sessionId);
    for (const name of PAGE_HEADERS) delete request.headers[name];
    request.url = path;
    return {
      target: `http://127.0.0.1:${tunnel.localPort}`,
      address,
      changeHeaders: (headers: IncomingMessage["headers"]) =>
        confineAnswer(headers, { address, path }),
    };
  };

  return {
    proxyHttp(request: IncomingMessage, response: ServerResponse): void {
      const { target, address, changeHeaders } = enterSession(request);
      proxy.proxyHttp(request, response, target, {
        // What is compressed can't be rewritten.
        headers: { "accept-encoding": "identity" },
        changeHeaders,
        onResponse: rewriteJsonResponse((answer) => rewriteAgentServerUrls(answer, address), {
          limit: REWRITE_LIMIT,
        }),
      });
    },

    proxyWebSocket(request: IncomingMessage, socket: Duplex, head: Buffer): void {
      const { target, changeHeaders } = enterSession(request);
      track(socket);
      proxy.proxyWebSocket(request, socket, head, target, { changeHeaders });
    },

    endWebSockets(): void {
      for (const socket of sockets) socket.destroy();
    },
  };
}
