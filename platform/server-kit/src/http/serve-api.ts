/*
 * Turns a list of routes into a handler for Node's HTTP server. A request passes the origin check,
 * the route lookup and the key check, then the interceptor, and only then its route. Refusals are
 * thrown as errors at any of these steps and become JSON answers in one place. What can't be
 * answered any more ends with the connection destroyed.
 */
import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from "node:http";
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { hasCode } from "../has-code.ts";
import { FOREIGN_ORIGIN } from "./allowed-origins.ts";
import { routeFinder } from "./find-route.ts";
import type { Logger } from "./logger.ts";
import { readJson } from "./read-json.ts";
import { ApiError, type ApiAnswer, type ApiRequest, type Route } from "./route.ts";

/** Stands between the requests and their routes, and may answer by itself. */
export type Interceptor = (
  request: ApiRequest,
  answer: () => Promise<ApiAnswer>,
) => Promise<ApiAnswer>;

/** Thrown to close a connection without an answer. */
export class DroppedConnection extends Error {}

type Options = {
  routes: Route[];
  isKey: (key: unknown) => boolean;
  isAllowedOrigin: (headers: IncomingHttpHeaders) => boolean;
  holdsWorkspaceSession: (headers: IncomingHttpHeaders) => boolean;
  log: Logger;
  intercept?: Interceptor | undefined;
  /** What callers read that have no key, and pages of other sites. */
  refusals?: { key: string; origin: string };
};

const USUAL_REFUSALS = { key: "Invalid session API key", origin: FOREIGN_ORIGIN };

export function serveApi(options: Options) {
  const { isKey, isAllowedOrigin, holdsWorkspaceSession, log } = options;
  const refusals = options.refusals ?? USUAL_REFUSALS;
  const intercept: Interceptor = options.intercept ?? ((_request, answer) => answer());
  const findRoute = routeFinder(options.routes);

  async function answerFor(request: ApiRequest): Promise<ApiAnswer> {
    // Comes before the key, so a page of a foreign origin gets 403 even with a valid one.
    if (!isAllowedOrigin(request.headers)) throw new ApiError(403, refusals.origin);
    const match = findRoute(request.method, request.path);
    const openTo = match?.route.openTo;
    const mayCall =
      openTo === "anyone" ||
      isKey(request.headers["x-session-api-key"]) ||
      (openTo === "workspace-session" && holdsWorkspaceSession(request.headers));
    // An unknown path also ends here without a key: 404 is told only to those who may call, so
    // others can't tell a missing route from a closed one.
    if (!mayCall) throw new ApiError(401, refusals.key);
    // The interceptor runs for unmatched paths too, with empty params; the 404 arises only when it
    // asks for the answer.
    return intercept({ ...request, params: match?.params ?? {} }, async () => {
      if (!match) throw new ApiError(404, "Not found");
      return match.route.handle({ ...request, params: match.params });
    });
  }

  return async (incoming: IncomingMessage, response: ServerResponse): Promise<void> => {
    const gone = new AbortController();
    // "close" also follows a complete answer; only one that was not fully written means that the
    // client has gone.
    response.once("close", () => {
      if (!response.writableFinished) gone.abort();
    });
    // Computed before anything can fail, because a page can read an error only if that answer
    // carries these headers too.
    const headers = isAllowedOrigin(incoming.headers) ? corsHeaders(incoming.headers) : {};
    try {
      // Browsers send a preflight without the session key, so it is answered before the key check.
      if (incoming.method === "OPTIONS") {
        await send(response, { status: 204, headers });
        return;
      }
      const answer = await answerFor(toRequest(incoming, gone.signal)).catch(
        (error: unknown): ApiAnswer => {
          if (error instanceof ApiError) return { status: error.status, json: error.answer };
          // Thrown on to the outer catch, which destroys the response instead of answering.
          if (gone.signal.aborted || error instanceof DroppedConnection) throw error;
          log.error(`${incoming.method} ${pathOf(incoming)}: ${describe(error)}`);
          if (hasCode(error, "ENOSPC")) {
            const detail =
              "The disk of the agent server is full. Free some space on it, then try again.";
            return { status: 507, json: { detail } };
          }
          const exception = error instanceof Error ? error.message : String(error);
          return { status: 500, json: { detail: "Internal Server Error", exception } };
        },
      );
      // The CORS headers are spread last, so a route can't override them.
      await send(response, { ...answer, headers: { ...answer.headers, ...headers } });
    } catch {
      // The client has gone, or its answer broke off: there is nobody left to tell.
      response.destroy();
    }
  };
}

function toRequest(incoming: IncomingMessage, signal: AbortSignal): ApiRequest {
  // Splits at the first "?" only: "/a?b=1?c" gives the query "b=1?c". The s flag lets the dot
  // match line breaks too.
  const [, query = ""] = (incoming.url ?? "").split(/\?(.*)/s);
  let body: Promise<unknown> | undefined;
  return {
    method: incoming.method ?? "",
    path: pathOf(incoming),
    params: {},
    query: new URLSearchParams(query),
    headers: incoming.headers,
    // The stream can be read only once, so repeated calls share one promise, a failed one
    // included.
    json: () => (body ??= readJson(incoming)),
    body: incoming,
    signal,
  };
}

/** As it was sent: the URL class would resolve "..", which belongs to the names in the path. */
function pathOf({ url = "" }: IncomingMessage): string {
  return url.replace(/\?.*/s, "");
}

function corsHeaders(headers: IncomingHttpHeaders): Record<string, string> {
  if (!headers.origin) return {};
  const wanted = headers["access-control-request-headers"];
  return {
    "Access-Control-Allow-Origin": headers.origin,
    "Access-Control-Allow-Credentials": "true",
    "Access-Control-Allow-Methods": "GET, POST, PUT, PATCH, DELETE",
    ...(wanted && { "Access-Control-Allow-Headers": wanted }),
    Vary: "Origin",
  };
}

async function send(response: ServerResponse, answer: ApiAnswer): Promise<void> {
  const { status = 200, headers = {} } = answer;
  if ("json" in answer) {
    // An undefined value has no JSON text, so it is sent as null.
    const text = JSON.stringify(answer.json ?? null);
    response.writeHead(status, {
      "Content-Type": "application/json",
      "Content-Length": Buffer.byteLength(text),
      ...headers,
    });
    response.end(text);
  } else if ("body" in answer) {
    response.writeHead(status, headers);
    // Rejects when the source fails or the client leaves midway; the head is already out by then,
    // so the caller can only destroy the response.
    if (answer.body instanceof Readable) await pipeline(answer.body, response);
    else response.end(answer.body);
  } else {
    response.writeHead(status, headers).end();
  }
}

function describe(error: unknown): string {
  return error instanceof Error ? (error.stack ?? error.message) : String(error);
}
