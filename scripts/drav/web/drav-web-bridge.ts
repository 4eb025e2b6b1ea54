/*
 * Decides for requests below "/drav/" whether they are served, then hands them to the operations,
 * the session proxy or the end of a sign-in. HTTP requests and upgrades pass the same checks in
 * the same order: origin, then key or cookie, then route. Over HTTP, the health check and the
 * return from a sign-in come before the key is asked for. Steps refuse by throwing, and one catch
 * for each kind of request turns that into an answer: JSON over HTTP, a bare status line on an
 * upgraded socket.
 */
import { type IncomingMessage, type ServerResponse, STATUS_CODES } from "node:http";
import type { Duplex } from "node:stream";
import { isCrossOriginHttpRequest, isForeignLoopbackRequest } from "../../bind-host.ts";
import { messageOf } from "../../stack/errors.ts";
import { OAUTH_CALLBACK_PATH, renderReturnPage } from "../credentials/oauth-return.ts";
import type { DravTunnelBridge } from "../drav-tunnel-bridge.ts";
import { createAdmission } from "./admission.ts";
import { answerOperation } from "./answer-operation.ts";
import { Refusal } from "./refusal.ts";
import { createSessionProxy, SESSIONS_PREFIX } from "./session-proxy.ts";

const PREFIX = "/drav/";
const HEALTH_PATH = "/drav/health";
const OPERATIONS_PREFIX = "/drav/rpc/";

type Options = {
  service: DravTunnelBridge;
  /** What callers must present: the service opens shells. */
  key: string;
  /** The address that the server listens on. */
  host: string;
  env: NodeJS.ProcessEnv;
};

export type DravWebBridge = ReturnType<typeof createDravWebBridge>;

/** Offers the service for managed agents to the page of the server that it is plugged into. */
export function createDravWebBridge({ service, key, host, env }: Options) {
  const admission = createAdmission(key);
  const sessions = createSessionProxy(service);

  const refuseOthers = (request: IncomingMessage, options?: { upgrade: boolean }) => {
    const isForeign = isForeignLoopbackRequest(request, host, { ...options, env });
    if (isForeign || isCrossOriginHttpRequest(request)) {
      throw new Refusal(403, "cross-origin request refused");
    }
  };

  const answer = async (request: IncomingMessage, response: ServerResponse) => {
    refuseOthers(request);
    // Routes are compared without the query, so "/drav/health?x=1" is the health check too.
    const [route = ""] = (request.url ?? "").split(/[?#]/, 1);
    if (route === HEALTH_PATH) return sendJson(response, 200, { ok: true, authRequired: true });
    // The browser comes from the provider's page and brings no cookie. The address admits it: it
    // belongs to a sign-in that was begun here, and works once.
    if (route === OAUTH_CALLBACK_PATH) return finishSignIn(service, request, response);

    // Set before the route is looked at, so that a later refusal, such as a 404, still brings the
    // cookie. `writeHead` keeps headers that were set earlier.
    if (admission.showsKey(request)) response.setHeader("Set-Cookie", admission.setCookie);
    else if (!admission.hasCookie(request)) throw new Refusal(401, "session key required");
    if (route.startsWith(SESSIONS_PREFIX)) return sessions.proxyHttp(request, response);
    if (!route.startsWith(OPERATIONS_PREFIX)) throw new Refusal(404, "not found");
    const operation = route.slice(OPERATIONS_PREFIX.length);
    const result = await answerOperation(service, operation, request);
    // JSON leaves out members that are undefined: without the null, an operation that returns
    // nothing would be answered with "{}".
    sendJson(response, 200, { result: result ?? null });
  };

  return {
    /** Tells whether the request was its own; so does `handleUpgrade`. */
    handleHttp(request: IncomingMessage, response: ServerResponse): boolean {
      if (!request.url?.startsWith(PREFIX)) return false;
      // Not awaited, since the server needs to know at once whether the request is taken. As
      // `answer` is async, its synchronous throws end up in this catch too.
      answer(request, response).catch((error: unknown) => sendFailure(response, error));
      return true;
    },

    handleUpgrade(request: IncomingMessage, socket: Duplex, head: Buffer): boolean {
      if (!request.url?.startsWith(PREFIX)) return false;
      try {
        refuseOthers(request, { upgrade: true });
        if (!admission.showsKey(request) && !admission.hasCookie(request)) {
          throw new Refusal(401, "session key required");
        }
        if (!request.url.startsWith(SESSIONS_PREFIX)) throw new Refusal(404, "not found");
        sessions.proxyWebSocket(request, socket, head);
      } catch (error) {
        // An upgrade has no response object, so the answer is written by hand. What is no
        // `Refusal` becomes a 500, without its message.
        const status = error instanceof Refusal ? error.status : 500;
        const refusal = `HTTP/1.1 ${status} ${STATUS_CODES[status]}\r\n\r\n`;
        // Reading on discards what the client still sends; the socket is destroyed once the
        // refusal is written.
        socket.resume().end(refusal, () => socket.destroy());
      }
      return true;
    },

    /** The WebSockets go first, since a tunnel lets its connections finish. */
    async dispose(): Promise<void> {
      sessions.endWebSockets();
      await service.dispose();
    },
  };
}

function sendJson(response: ServerResponse, status: number, value: unknown): void {
  // A buffer's length counts bytes, as Content-Length must: "é" is one character but two bytes.
  const body = Buffer.from(JSON.stringify(value));
  response.writeHead(status, {
    "Content-Type": "application/json",
    "Content-Length": body.length,
    "Cache-Control": "no-store",
  });
  response.end(body);
}

function sendFailure(response: ServerResponse, error: unknown): void {
  const message = messageOf(error);
  if (error instanceof Refusal) return sendJson(response, error.status, { error: { message } });
  // Failures of an operation may bring their own status. One below 400 would pass for success, so
  // it becomes 500, as does a missing one.
  const given = (error as { status?: unknown } | null)?.status;
  const status = typeof given === "number" && given >= 400 ? given : 500;
  sendJson(response, status, { error: { message, status } });
}

async function finishSignIn(
  service: DravTunnelBridge,
  { method, url = "" }: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  if (method !== "GET") throw new Refusal(405, "use GET");
  // A person is looking at this answer, so a failed sign-in becomes a page with status 400 and not
  // the JSON of `sendFailure`.
  const page = await service.completeSignIn(url).then(
    ({ active }) => ({ ok: true, teamName: active?.teamName }) as const,
    (error: unknown) => ({ ok: false, message: messageOf(error) }) as const,
  );
  response.writeHead(page.ok ? 200 : 400, {
    "Content-Type": "text/html; charset=utf-8",
    "Cache-Control": "no-store",
    "Referrer-Policy": "no-referrer",
  });
  response.end(renderReturnPage(page));
}
