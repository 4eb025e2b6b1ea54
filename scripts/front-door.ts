import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { Socket } from "node:net";
import { isForeignLoopbackRequest } from "./bind-host.ts";
import { mountDravWebBridge } from "./drav/web/mount-drav-web-bridge.ts";
import {
  createProxyHandlers,
  createRouter,
  forwardClientOrigin,
  isServerInfoRequest,
  matchesPathPrefix,
  proxyServerInfoRequest,
  type RouteTable,
} from "./proxy-utils.ts";

export interface FrontDoorOptions {
  /** Names the server in log lines. */
  label: string;
  host: string;
  routes: RouteTable;
  defaultBackend?: string | null;
  /** Answers below these prefixes tell the browser to send no Referer. */
  noReferrerPrefixes: string[];
  /** JSON text that is added to the agent server's information. */
  runtimeServicesInfo: string | null;
  /** The key that callers of the managed-agents web bridge must present. */
  sessionApiKey?: string | null;
}

/** Browsers wait for the answer before they ask again on the same connection. */
const MAX_UNANSWERED_REQUESTS = 8;

/**
 * Node hands over every request that has arrived, even thousands that one client sent in a single
 * packet. The returned function tells whether a client may go on, and hangs up on one that may not.
 */
function createFloodGuard(): (request: IncomingMessage, response: ServerResponse) => boolean {
  const unanswered = new WeakMap<Socket, number>();
  return ({ socket }, response) => {
    const count = unanswered.get(socket) ?? 0;
    if (count === MAX_UNANSWERED_REQUESTS) {
      socket.destroy();
      return false;
    }
    unanswered.set(socket, count + 1);
    response.on("close", () => unanswered.set(socket, (unanswered.get(socket) ?? 1) - 1));
    return true;
  };
}

/**
 * What the ingress and the static server have in common: a server that refuses foreign requests and
 * forwards the others by their path. Requests without a route are left to the caller.
 */
export function createFrontDoor(
  options: FrontDoorOptions,
  answerUnrouted: (request: IncomingMessage, response: ServerResponse) => void,
): Server {
  const { host, noReferrerPrefixes, runtimeServicesInfo } = options;
  const findBackend = createRouter(options.routes, options.defaultBackend);
  const proxy = createProxyHandlers({ label: options.label });
  const bridge = mountDravWebBridge({ host, sessionApiKey: options.sessionApiKey });

  const server = createServer({
    // Uploads may take as long as they need. Idle ones are ended by the proxy.
    requestTimeout: 0,
    headersTimeout: 60_000,
    // Finds clients that vanished without a word behind silent streams and WebSockets.
    keepAlive: true,
    keepAliveInitialDelay: 60_000,
  });

  const mayGoOn = createFloodGuard();
  server.on("request", (request, response) => {
    if (!mayGoOn(request, response)) return;
    if (isForeignLoopbackRequest(request, host)) {
      response.writeHead(403, { "Content-Type": "text/plain; charset=utf-8" }).end("Forbidden");
      return;
    }
    if (bridge?.handleHttp(request, response)) return;
    const { url = "/", method = "GET" } = request;
    // The page asks here whether there is a bridge, and must not get the whole page for a no.
    if (url.startsWith("/drav/")) {
      response.writeHead(404, { "Content-Type": "text/plain; charset=utf-8" }).end("Not Found");
      return;
    }
    const backend = findBackend(url);
    if (!backend) {
      answerUnrouted(request, response);
      return;
    }
    // The editor's address carries its key, which no other server may read from a Referer.
    if (noReferrerPrefixes.some((prefix) => matchesPathPrefix(url, prefix))) {
      response.setHeader("Referrer-Policy", "no-referrer");
    }
    const isRead = method === "GET" || method === "HEAD";
    if (runtimeServicesInfo && isRead && isServerInfoRequest(request)) {
      // The answer names a second port under the host that the browser has called.
      forwardClientOrigin(request);
      proxyServerInfoRequest(request, response, backend, runtimeServicesInfo);
    } else {
      proxy.proxyHttp(request, response, backend);
    }
  });

  server.on("upgrade", (request, socket, head) => {
    // Node leaves the socket to us: without a listener, a client that resets it ends the process.
    socket.on("error", () => socket.destroy());
    if (isForeignLoopbackRequest(request, host, { upgrade: true })) {
      const refusal = "HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n";
      socket.resume().end(refusal, () => socket.destroy());
      return;
    }
    if (bridge?.handleUpgrade(request, socket, head)) return;
    const backend = findBackend(request.url ?? "/");
    if (backend) proxy.proxyWebSocket(request, socket, head, backend);
    else socket.destroy();
  });

  const removeDiagnostics = proxy.installDiagnostics();
  server.on("close", removeDiagnostics);
  const close = server.close.bind(server);
  server.close = (onClosed) => {
    // Not on "close", which waits for the WebSockets that this ends.
    bridge?.dispose().catch(() => {});
    return close(onClosed);
  };
  return server;
}
