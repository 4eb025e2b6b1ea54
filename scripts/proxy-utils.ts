import type { IncomingMessage, ServerResponse } from "node:http";
import type { Duplex } from "node:stream";
import { buffer } from "node:stream/consumers";
import {
  type AnswerWriter,
  forwardHttp,
  type ForwardOptions,
  forwardUpgrade,
  streamAnswer,
  writeAnswerHead,
} from "./reverse-proxy.ts";
import { messageOf } from "./stack/errors.ts";

export const DEFAULT_PROXY_TIMEOUT_MS = 120_000;
export const SERVER_INFO_PATH = "/server_info";

/** What happens whenever a browser leaves a page or a server restarts: not worth a log line. */
export const BENIGN_SOCKET_ERRORS = new Set([
  "ECONNRESET",
  "EPIPE",
  "ECONNABORTED",
  "ERR_STREAM_PREMATURE_CLOSE",
]);

/** Path prefix to backend address. */
export type RouteTable = Record<string, string>;

export function isBenignSocketError(error: unknown): boolean {
  return error instanceof Error && "code" in error && BENIGN_SOCKET_ERRORS.has(String(error.code));
}

export function matchesPathPrefix(target: string, prefix: string): boolean {
  return target.startsWith(prefix) && ["", "/", "?"].includes(target.charAt(prefix.length));
}

export function longestPrefixFirst(routes: RouteTable): [prefix: string, backend: string][] {
  return Object.entries(routes).sort(([one], [other]) => other.length - one.length);
}

export function createRouter(
  routes: RouteTable,
  defaultBackend: string | null = null,
): (target: string) => string | null {
  const sorted = longestPrefixFirst(routes);
  return (target) => {
    const route = sorted.find(([prefix]) => matchesPathPrefix(target, prefix));
    return route ? route[1] : defaultBackend;
  };
}

/** The request target as it may be logged: the query of the editor's address holds its key. */
export function loggedTarget(request: IncomingMessage): string {
  return (request.url ?? "").split("?", 1)[0] ?? "";
}

function failureOf(error: unknown): string {
  // A name with two addresses, such as localhost, fails with one error for each and no text.
  return error instanceof AggregateError
    ? error.errors.map(messageOf).join("; ")
    : messageOf(error);
}

function firstItem(header: string | string[] | undefined): string {
  const [item = ""] = String(header ?? "").split(",");
  return item.trim();
}

/**
 * Notes the address that the client sees in the request's X-Forwarded headers. Upstreams that
 * compare the Origin of a WebSocket with their own address, as the editor does, need it.
 */
export function forwardClientOrigin({ headers, socket }: IncomingMessage): void {
  const host = firstItem(headers["x-forwarded-host"]) || headers.host;
  if (!host || !URL.canParse(`http://${host}`)) return;
  const scheme =
    firstItem(headers["x-forwarded-proto"]) || ("encrypted" in socket ? "https" : "http");
  headers["x-forwarded-host"] = host;
  headers["x-forwarded-proto"] = scheme;
  if (!/:\d+$/.test(host)) {
    headers["x-forwarded-port"] = /^(https|wss)$/i.test(scheme) ? "443" : "80";
  }
}

/** Notes for the upstream who asks, and by which address. */
function forwardClient(request: IncomingMessage): void {
  forwardClientOrigin(request);
  const { headers, socket } = request;
  const clients = [headers["x-forwarded-for"], socket.remoteAddress];
  headers["x-forwarded-for"] = clients.filter(Boolean).join(", ");
  headers["x-forwarded-port"] ??= /:(\d+)$/.exec(String(headers["x-forwarded-host"]))?.[1];
}

export interface ErrorBody {
  contentType: string;
  body: string;
}

function textErrorBody(message: string): ErrorBody {
  return { contentType: "text/plain; charset=utf-8", body: `Bad Gateway: ${message}` };
}

function writeProxyError(response: ServerResponse, { contentType, body }: ErrorBody): void {
  if (response.headersSent) response.destroy();
  else response.writeHead(502, { "Content-Type": contentType }).end(body);
}

export function isServerInfoRequest({ url = "" }: IncomingMessage): boolean {
  // Every read passes here, and hardly any is worth parsing its address.
  if (!url.includes(SERVER_INFO_PATH)) return false;
  const base = "http://127.0.0.1";
  return URL.canParse(url, base) && new URL(url, base).pathname === SERVER_INFO_PATH;
}

function appendRuntimeServices(information: string, runtimeServices: unknown): string {
  const members: unknown = JSON.parse(information);
  if (typeof members !== "object" || members === null || Array.isArray(members)) {
    throw new Error("the answer is not a JSON object");
  }
  const services: unknown =
    typeof runtimeServices === "string" ? JSON.parse(runtimeServices) : runtimeServices;
  return JSON.stringify({ ...members, runtime_services: services });
}

/** Forwards a request for the agent server's information and adds the stack's services to it. */
export function proxyServerInfoRequest(
  request: IncomingMessage,
  response: ServerResponse,
  backend: string,
  runtimeServices: unknown,
): void {
  const writeAnswer: AnswerWriter = async (answer) => {
    if (answer.statusCode > 299 || request.method === "HEAD") {
      streamAnswer(answer, response);
      return;
    }
    const body = await buffer(answer.body);
    let information: string;
    try {
      information = appendRuntimeServices(body.toString(), runtimeServices);
    } catch (error) {
      console.warn(`Could not append runtime_services to /server_info: ${failureOf(error)}`);
      writeAnswerHead(answer, response);
      response.end(body);
      return;
    }
    writeAnswerHead(answer, response, {
      "content-length": Buffer.byteLength(information),
      "content-type": "application/json; charset=utf-8",
      "cache-control": "no-store",
    });
    response.end(information);
  };

  forwardHttp(request, response, backend, { timeout: 0, proxyTimeout: 0 }, writeAnswer).catch(
    (error: unknown) => {
      const message = failureOf(error);
      if (!isBenignSocketError(error)) {
        console.error(`Proxy error for ${loggedTarget(request)}: ${message}`);
      }
      writeProxyError(response, textErrorBody(message));
    },
  );
}

/** Changes JSON answers of up to `limit` bytes on their way; everything else passes untouched. */
export function rewriteJsonResponse(
  transform: (value: unknown) => unknown,
  { limit }: { limit: number },
): AnswerWriter {
  return async (answer, request, response) => {
    const { body: source, headers } = answer;
    const { "content-type": type = "", "content-encoding": encoding = "identity" } = headers;
    const isJson = /application\/json/i.test(type) && encoding.toLowerCase() === "identity";
    if (!isJson || request.method === "HEAD" || [204, 304].includes(answer.statusCode)) {
      streamAnswer(answer, response);
      return;
    }

    const pieces: Buffer[] = [];
    let size = 0;
    for await (const piece of source.iterator({ destroyOnReturn: false })) {
      pieces.push(piece);
      size += piece.length;
      if (size > limit) {
        writeAnswerHead(answer, response);
        for (const held of pieces) response.write(held);
        source.pipe(response);
        return;
      }
    }

    let body = Buffer.concat(pieces);
    try {
      body = Buffer.from(JSON.stringify(transform(JSON.parse(body.toString()))));
    } catch {
      // Not JSON after all: the client gets it as it came.
    }
    writeAnswerHead(answer, response, { "content-length": body.length });
    response.end(body);
  };
}

export interface ProxyOptions {
  /** Names the proxy in log lines. */
  label?: string;
  /** Milliseconds of silence after which the client is given up; 0 waits for ever. */
  timeout?: number;
  /** Milliseconds of silence after which the upstream is given up; 0 waits for ever. */
  proxyTimeout?: number;
  /** Whether upstreams learn the client's address and the address that the client sees. */
  xfwd?: boolean;
  errorBody?: (message: string) => ErrorBody;
  /** Gets the upstream's socket of every established WebSocket. */
  onProxySocket?: (socket: Duplex) => void;
}

type ExchangeChanges = Pick<ForwardOptions, "headers" | "changeHeaders">;

function ignoreSignal(): void {}

export function createProxyHandlers({
  label = "proxy",
  timeout = DEFAULT_PROXY_TIMEOUT_MS,
  proxyTimeout = DEFAULT_PROXY_TIMEOUT_MS,
  xfwd = true,
  errorBody = textErrorBody,
  onProxySocket,
}: ProxyOptions = {}) {
  const metrics = {
    activeHttpRequests: 0,
    activeWebSockets: 0,
    totalHttpRequests: 0,
    totalWebSockets: 0,
    totalErrors: 0,
  };

  const noteFailure = (kind: string, request: IncomingMessage, target: string, error: unknown) => {
    metrics.totalErrors += 1;
    if (isBenignSocketError(error)) return;
    console.error(
      `[${label}] ${kind} for ${loggedTarget(request)} -> ${target}: ${failureOf(error)}`,
    );
  };

  function proxyHttp(
    request: IncomingMessage,
    response: ServerResponse,
    target: string,
    { onResponse, ...changes }: ExchangeChanges & { onResponse?: AnswerWriter } = {},
  ): void {
    metrics.activeHttpRequests += 1;
    metrics.totalHttpRequests += 1;
    if (xfwd) forwardClient(request);
    forwardHttp(request, response, target, { ...changes, timeout, proxyTimeout }, onResponse)
      .catch((error: unknown) => {
        noteFailure("Proxy error", request, target, error);
        writeProxyError(response, errorBody(failureOf(error)));
      })
      .finally(() => (metrics.activeHttpRequests -= 1));
  }

  function proxyWebSocket(
    request: IncomingMessage,
    socket: Duplex,
    head: Buffer,
    target: string,
    changes: ExchangeChanges = {},
  ): void {
    metrics.activeWebSockets += 1;
    metrics.totalWebSockets += 1;
    if (xfwd) forwardClient(request);
    const options = { ...changes, timeout, proxyTimeout, onProxySocket };
    forwardUpgrade(request, socket, head, target, options)
      .catch((error: unknown) => {
        noteFailure("WebSocket proxy error", request, target, error);
        socket.destroy();
      })
      .finally(() => (metrics.activeWebSockets -= 1));
  }

  function dumpMetrics(): void {
    console.log(
      `[${label}] active_http=${metrics.activeHttpRequests} active_ws=${metrics.activeWebSockets} ` +
        `total_http=${metrics.totalHttpRequests} total_ws=${metrics.totalWebSockets} ` +
        `total_errors=${metrics.totalErrors}`,
    );
  }

  /** Writes the counters at each signal, until the returned function is called. */
  function installDiagnostics(signal: NodeJS.Signals = "SIGUSR1"): () => void {
    // Stays for good: a signal without any listener ends the process.
    if (!process.listeners(signal).includes(ignoreSignal)) process.on(signal, ignoreSignal);
    process.on(signal, dumpMetrics);
    return () => process.off(signal, dumpMetrics);
  }

  return { proxyHttp, proxyWebSocket, dumpMetrics, installDiagnostics, metrics };
}
