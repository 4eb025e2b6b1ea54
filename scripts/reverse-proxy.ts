import http, { type ClientRequest, type IncomingMessage, type ServerResponse } from "node:http";
import https from "node:https";
import type { Socket } from "node:net";
import { type Duplex, Transform } from "node:stream";

/** Writes the client's response from the upstream's answer. */
export type AnswerWriter = (
  answer: IncomingMessage,
  request: IncomingMessage,
  response: ServerResponse,
) => void | Promise<void>;

export interface ForwardOptions {
  /** Set on the upstream request, over what the client sent. */
  headers?: Record<string, string>;
  /** Milliseconds of silence after which the client is given up; 0 waits for ever. */
  timeout: number;
  /** Milliseconds of silence after which the upstream is given up; 0 waits for ever. */
  proxyTimeout: number;
}

/** They speak about one connection, not about the message, and are not passed on. */
const CONNECTION_HEADERS = [
  "connection",
  "keep-alive",
  "proxy-connection",
  "te",
  "trailer",
  "upgrade",
];

// Servers commonly drop a connection after five idle seconds: ours must be the first to let go.
const keptConnections = { keepAlive: true, timeout: 4_000 };
const agents = {
  http: new http.Agent(keptConnections),
  https: new https.Agent(keptConnections),
};

export function parseBackendUrl(text: string): URL {
  const url = URL.canParse(text) ? new URL(text) : null;
  if (url?.protocol !== "http:" && url?.protocol !== "https:") {
    throw new Error("Invalid backend URL");
  }
  return url;
}

function omit(headers: http.IncomingHttpHeaders, names: string[]): http.IncomingHttpHeaders {
  const kept = { ...headers };
  for (const name of names) delete kept[name];
  return kept;
}

function openUpstreamRequest(
  request: IncomingMessage,
  target: string,
  { headers, proxyTimeout }: ForwardOptions,
  keepsConnection: boolean,
): ClientRequest {
  const url = parseBackendUrl(target);
  const scheme = url.protocol === "https:" ? "https" : "http";
  const upstream = { http, https }[scheme].request(url, {
    method: request.method,
    path: request.url,
    headers: {
      // Node itself has answered an "Expect: 100-continue".
      ...omit(request.headers, [...CONNECTION_HEADERS, "expect"]),
      ...headers,
      host: url.host,
    },
    agent: keepsConnection && agents[scheme],
    timeout: proxyTimeout,
  });
  upstream.on("timeout", () => upstream.destroy(silenceError(proxyTimeout)));
  return upstream;
}

function silenceError(milliseconds: number): Error {
  return new Error(`no data for ${milliseconds / 1000} seconds`);
}

/** Writes status and headers. Headers that are already set on the response win. */
export function writeAnswerHead(
  answer: IncomingMessage,
  response: ServerResponse,
  changes: http.OutgoingHttpHeaders = {},
): void {
  const replaced = ["transfer-encoding", ...response.getHeaderNames()];
  response.writeHead(
    answer.statusCode ?? 502,
    // Node reads control characters in a status text, but refuses to write them.
    answer.statusMessage?.replace(/[^\t\x20-\x7e\x80-\xff]/g, ""),
    { ...omit(answer.headers, [...CONNECTION_HEADERS, ...replaced]), ...changes },
  );
}

export function streamAnswer(answer: IncomingMessage, response: ServerResponse): void {
  writeAnswerHead(answer, response);
  answer.pipe(response);
}

/**
 * Holds every piece until the event loop has read what came in meanwhile. A server that refuses an
 * upload answers and hangs up: written to before the answer is read, the socket fails and loses it.
 */
function afterReading(): Transform {
  return new Transform({
    transform(piece, _encoding, done) {
      setImmediate(done, null, piece);
    },
  });
}

/**
 * Forwards one request. Resolves when the exchange with the client is over, however it ended, and
 * rejects when the upstream failed; the response is then the caller's to finish.
 */
export function forwardHttp(
  request: IncomingMessage,
  response: ServerResponse,
  target: string,
  options: ForwardOptions,
  writeAnswer: AnswerWriter = (answer, _request, client) => streamAnswer(answer, client),
): Promise<void> {
  const hasBody = "transfer-encoding" in request.headers || "content-length" in request.headers;
  const isRepeatable = !hasBody && ["GET", "HEAD", "OPTIONS"].includes(request.method ?? "");

  return new Promise((resolve, reject) => {
    // There is an answer, or nobody left who waits for one.
    let isSettled = false;

    // An upstream may drop a kept connection at the moment when it is used again. Only a request
    // that can be sent a second time takes that risk.
    const send = (keepsConnection: boolean): ClientRequest => {
      const upstream = openUpstreamRequest(request, target, options, keepsConnection);
      upstream.on("response", (answer) => {
        isSettled = true;
        answer.on("error", reject);
        void (async () => writeAnswer(answer, request, response))().catch(reject);
      });
      upstream.on("error", (error: NodeJS.ErrnoException) => {
        // An answer's own stream tells whether that arrived.
        if (isSettled) return;
        if (upstream.reusedSocket && error.code) current = send(false);
        else reject(error);
      });
      if (isRepeatable) {
        upstream.end();
      } else {
        request.pipe(afterReading()).pipe(upstream);
        // Clients that are still sending do not look for the answer before they are done.
        upstream.on("close", () => request.unpipe().resume());
      }
      return upstream;
    };

    let current = send(isRepeatable);
    response.setTimeout(options.timeout, () => {
      if (response.headersSent) response.destroy();
      else current.destroy(silenceError(options.timeout));
    });
    response.on("error", reject);
    const finish = () => {
      isSettled = true;
      request.socket.off("close", finish);
      resolve();
      current.destroy();
    };
    response.on("close", finish);
    // A response that waits for an earlier one on the same connection is not told of its end.
    request.socket.on("close", finish);
  });
}

/**
 * Forwards a connection that is to speak another protocol from here on, a WebSocket as a rule.
 * Resolves when the client's socket has closed and rejects when the upstream gave no answer.
 */
export function forwardUpgrade(
  request: IncomingMessage,
  socket: Duplex,
  head: Buffer,
  target: string,
  options: ForwardOptions & { onProxySocket?: (socket: Socket) => void },
): Promise<void> {
  return new Promise((resolve, reject) => {
    const headers = {
      ...options.headers,
      connection: "Upgrade",
      upgrade: request.headers.upgrade ?? "",
    };
    const upstream = openUpstreamRequest(request, target, { ...options, headers }, false);
    upstream.on("error", reject);
    upstream.on("upgrade", (answer, upstreamSocket, upstreamHead) => {
      options.onProxySocket?.(upstreamSocket);
      upstreamSocket.setTimeout(0);
      socket.write(rawHead(answer), "latin1");
      socket.write(upstreamHead);
      upstreamSocket.write(head);
      socket.pipe(upstreamSocket).pipe(socket);
      closeAfter(socket, upstreamSocket);
      closeAfter(upstreamSocket, socket);
    });
    upstream.on("response", (answer) => {
      // A refusal. Later requests on this connection would bypass the checks of our own server.
      const replaced = [...CONNECTION_HEADERS, "transfer-encoding"];
      socket.write(rawHead(answer, replaced, ["Connection: close"]), "latin1");
      answer.on("error", () => socket.destroy());
      answer.pipe(socket.resume());
    });
    socket.on("error", () => resolve());
    socket.on("close", () => {
      resolve();
      upstream.destroy();
    });
    upstream.end();
  });
}

function rawHead(answer: IncomingMessage, omitted: string[] = [], added: string[] = []): string {
  const lines = [`HTTP/1.1 ${answer.statusCode} ${answer.statusMessage}`];
  for (let index = 0; index < answer.rawHeaders.length; index += 2) {
    const [name = "", value] = answer.rawHeaders.slice(index, index + 2);
    if (!omitted.includes(name.toLowerCase())) lines.push(`${name}: ${value}`);
  }
  return [...lines, ...added, "\r\n"].join("\r\n");
}

/** Lets a socket send what it still has, then closes it, once its counterpart is gone. */
function closeAfter(counterpart: Duplex, socket: Duplex): void {
  counterpart.on("error", () => counterpart.destroy());
  counterpart.on("close", () => socket.end(() => socket.destroy()));
}
