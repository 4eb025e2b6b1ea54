import type { IncomingMessage, ServerResponse } from "node:http";
import type { Duplex } from "node:stream";

/** Takes the requests under "/drav/"; each operation tells whether a request was its own. */
export interface DravWebBridge {
  handleHttp(request: IncomingMessage, response: ServerResponse): boolean;
  handleUpgrade(request: IncomingMessage, socket: Duplex, head: Buffer): boolean;
  dispose(): Promise<void>;
}

const UNAVAILABLE = "The managed-agents web bridge is not available yet.";

/**
 * The place where the managed-agents web bridge is plugged into the ingress and the static server.
 * Until there is one, whoever asks for it with DRAV_WEB=1 is told so.
 */
export function mountDravWebBridge({
  env = process.env,
}: {
  env?: NodeJS.ProcessEnv;
  host?: string;
  sessionApiKey?: string | null;
} = {}): DravWebBridge | null {
  if (env.DRAV_WEB !== "1") return null;
  console.warn(`[drav-web] ${UNAVAILABLE}`);
  const isOwn = (request: IncomingMessage) => request.url?.startsWith("/drav/") ?? false;
  return {
    handleHttp(request, response) {
      if (!isOwn(request)) return false;
      response.writeHead(501, { "Content-Type": "application/json", "Cache-Control": "no-store" });
      response.end(JSON.stringify({ error: { message: UNAVAILABLE } }));
      return true;
    },
    handleUpgrade(request, socket) {
      if (!isOwn(request)) return false;
      socket.end("HTTP/1.1 501 Not Implemented\r\nConnection: close\r\n\r\n");
      return true;
    },
    dispose: async () => {},
  };
}
