import type {
  IncomingHttpHeaders,
  IncomingMessage,
  OutgoingHttpHeader,
  OutgoingHttpHeaders,
  ServerResponse,
} from "node:http";
import { type Duplex, PassThrough, type Readable, Transform, type Writable } from "node:stream";
import { Agent, type Dispatcher } from "undici";

interface AnswerHead {
  statusCode: number;
  statusText: string;
  headers: IncomingHttpHeaders;
}

/** An upstream's answer, of which the body is still to come. */
export interface Answer extends AnswerHead {
  body: Readable;
}

/** Writes the client's response from the upstream's answer. */
export type AnswerWriter = (
  answer: Answer,
  request: IncomingMessage,
  response: ServerResponse,
) => Promise<void>;

export interface ForwardOptions {
  /** Set on the upstream request, over what the client sent. */
  headers?: Record<string, string>;
  /** Milliseconds of silence after which the client is given up; 0 waits for ever. */
  timeout: number;
  /** Milliseconds of silence after which the upstream is given up; 0 waits for ever. */
  proxyTimeout: number;
  /** Gives the client other headers than the upstream has sent. */
  changeHeaders?: (headers: IncomingHttpHeaders) => IncomingHttpHeaders;
}

/** They are about one connection: the other one gets its own, or none. */
const CONNECTION_HEADERS = new Set([
  "connection",
  "expect",
  "host",
  "keep-alive",
  "proxy-connection",
  "te",
  "trailer",
  "transfer-encoding",
  "upgrade",
]);

const REPEATABLE_METHODS = new Set(["GET", "HEAD", "OPTIONS"]);

// Servers commonly drop a connection after five idle seconds: ours must be the first to let go.
const keptConnections = new Agent({ keepAliveTimeout: 4_000 });
const freshConnections = new Agent({ pipelining: 0 });

const CLIENT_LEFT = new Error("The client left.");

export function parseBackendUrl(text: string): URL {
  const url = URL.canParse(text) ? new URL(text) : null;
  if (url?.protocol !== "http:" && url?.protocol !== "https:") {
    throw new Error("Invalid backend URL");
  }
  return url;
}

/** Lists the headers of a passed message as [name, value, name, value, ...]. Our own win. */
function listHeaders(passed: IncomingHttpHeaders, own: OutgoingHttpHeaders): OutgoingHttpHeader[] {
  const list: OutgoingHttpHeader[] = [];
  for (const name in passed) {
    const value = passed[name];
    const isPassedOn = !CONNECTION_HEADERS.has(name) && !Object.hasOwn(own, name);
    if (isPassedOn && value !== undefined) list.push(name, value);
  }
  for (const name in own) list.push(name, own[name] ?? "");
  return list;
}

/** Writes status and headers. Headers that are already set on the response win. */
export function writeAnswerHead(
  { statusCode, statusText, headers }: AnswerHead,
  response: ServerResponse,
  changes: OutgoingHttpHeaders = {},
): void {
  const own = Object.assign(response.getHeaders(), changes);
  response.writeHead(statusCode, printable(statusText), listHeaders(headers, own));
}

/** Control characters in a status text can be read, but not written. */
function printable(statusText: string): string {
  return statusText.replace(/[^\t\x20-\x7e\x80-\xff]/g, "");
}

export function streamAnswer(answer: Answer, response: ServerResponse): void {
  writeAnswerHead(answer, response);
  answer.body.pipe(response);
}

function hasBody({ headers }: IncomingMessage): boolean {
  return "transfer-encoding" in headers || "content-length" in headers;
}

/**
 * Holds every piece until the event loop has read what came in meanwhile. A server that refuses an
 * upload answers and hangs up: written to before the answer is read, the socket fails and loses it.
 */
function readUpload(request: IncomingMessage): Readable {
  const upload = new Transform({
    transform(piece, _encoding, done) {
      setImmediate(done, null, piece);
    },
  });
  // Clients that are still sending do not look for the answer before they are done.
  upload.on("close", () => request.unpipe().resume());
  return request.pipe(upload);
}

interface ExchangeParts {
  request: IncomingMessage;
  target: string;
  options: ForwardOptions;
  /** Writes the head of the answer and returns what takes the body. */
  openAnswer: (head: AnswerHead) => Writable;
  /** Given when the connection is to speak another protocol. */
  onUpgrade?: (head: AnswerHead, upstreamSocket: Duplex) => void;
  onError: (error: Error) => void;
}

/** A request on its way to an upstream, and the answer on its way back. */
class Exchange implements Dispatcher.DispatchHandler {
  private readonly parts: ExchangeParts;
  /**
   * An upstream may drop a kept connection at the moment when it is used again. Only a request that
   * can be sent a second time takes that risk.
   */
  private isRepeatable: boolean;
  private controller?: Dispatcher.DispatchController;
  private abortReason?: Error;
  private receiver?: Writable;

  constructor(parts: ExchangeParts) {
    const { request, onUpgrade } = parts;
    this.parts = parts;
    this.isRepeatable =
      REPEATABLE_METHODS.has(request.method ?? "") && !hasBody(request) && !onUpgrade;
    this.send();
  }

  private send(): void {
    const { request, target, options, onUpgrade } = this.parts;
    const { method = "GET", url = "/", headers } = request;
    const connections = this.isRepeatable ? keptConnections : freshConnections;
    connections.dispatch(
      {
        origin: parseBackendUrl(target).origin,
        path: url,
        method,
        // Only Set-Cookie would be a list, and no request has it.
        headers: listHeaders(headers, options.headers ?? {}) as string[],
        body: hasBody(request) ? readUpload(request) : null,
        upgrade: onUpgrade && headers.upgrade,
        headersTimeout: options.proxyTimeout,
        bodyTimeout: options.proxyTimeout,
      },
      this,
    );
  }

  abort(reason: Error): void {
    this.abortReason = reason;
    this.controller?.abort(reason);
  }

  onRequestStart(controller: Dispatcher.DispatchController): void {
    this.controller = controller;
    if (this.abortReason) controller.abort(this.abortReason);
  }

  private readHead(statusCode: number, statusText: string, sent: IncomingHttpHeaders): AnswerHead {
    const headers = this.parts.options.changeHeaders?.(sent) ?? sent;
    return { statusCode, statusText, headers };
  }

  onRequestUpgrade(_: unknown, statusCode: number, headers: IncomingHttpHeaders, socket: Duplex) {
    this.parts.onUpgrade?.(this.readHead(statusCode, "Switching Protocols", headers), socket);
  }

  onResponseStart(_: unknown, statusCode: number, headers: IncomingHttpHeaders, statusText = "") {
    // Below 200 it is a hint, and the answer is still to come.
    if (statusCode < 200) return;
    this.receiver = this.parts.openAnswer(this.readHead(statusCode, statusText, headers));
  }

  onResponseData(controller: Dispatcher.DispatchController, piece: Buffer): void {
    if (this.receiver?.write(piece)) return;
    controller.pause();
    this.receiver?.once("drain", () => controller.resume());
  }

  onResponseEnd(): void {
    this.receiver?.end();
  }

  onResponseError(_: unknown, error: NodeJS.ErrnoException): void {
    // The client library's name for a connection that the other side has closed.
    if (error.code === "UND_ERR_SOCKET") error.code = "ECONNRESET";
    const wasDropped = error.code === "ECONNRESET" || error.code === "EPIPE";
    if (wasDropped && this.isRepeatable && !this.receiver) {
      this.isRepeatable = false;
      this.send();
    } else {
      this.parts.onError(error);
    }
  }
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
  writeAnswer?: AnswerWriter,
): Promise<void> {
  return new Promise((resolve, reject) => {
    const openAnswer = (head: AnswerHead) => {
      if (!writeAnswer) {
        writeAnswerHead(head, response);
        return response;
      }
      const body = new PassThrough();
      writeAnswer({ ...head, body }, request, response).catch(reject);
      return body;
    };
    const exchange = new Exchange({ request, target, options, openAnswer, onError: reject });
    const finish = () => {
      request.socket.off("close", finish);
      resolve();
      exchange.abort(CLIENT_LEFT);
    };
    response.on("error", reject);
    response.on("close", finish);
    // A response that waits for an earlier one on the same connection is not told of its end.
    request.socket.on("close", finish);
    response.setTimeout(options.timeout, () => {
      if (response.headersSent) response.destroy();
      else exchange.abort(new Error(`no data for ${options.timeout / 1000} seconds`));
    });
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
  options: ForwardOptions & { onProxySocket?: (socket: Duplex) => void },
): Promise<void> {
  return new Promise((resolve, reject) => {
    const onUpgrade = (answer: AnswerHead, upstreamSocket: Duplex) => {
      options.onProxySocket?.(upstreamSocket);
      request.socket.setTimeout(0);
      writeRawHead(answer, socket);
      upstreamSocket.write(head);
      socket.pipe(upstreamSocket).pipe(socket);
      closeAfter(socket, upstreamSocket);
      closeAfter(upstreamSocket, socket);
    };
    const openAnswer = (answer: AnswerHead) => {
      // A refusal. Later requests on this connection would bypass the checks of our own server.
      const headers = { ...answer.headers, "transfer-encoding": undefined, connection: "close" };
      writeRawHead({ ...answer, headers }, socket);
      return socket.resume().on("finish", () => socket.destroy());
    };
    const onError = reject;
    const exchange = new Exchange({ request, target, options, openAnswer, onUpgrade, onError });
    request.socket.setTimeout(options.timeout, () => socket.destroy());
    socket.on("error", () => socket.destroy());
    socket.on("close", () => {
      resolve();
      exchange.abort(CLIENT_LEFT);
    });
  });
}

function writeRawHead({ statusCode, statusText, headers }: AnswerHead, socket: Duplex): void {
  const lines = Object.entries(headers).flatMap(([name, value = []]) =>
    [value].flat().map((item) => `${name}: ${item}\r\n`),
  );
  socket.write(`HTTP/1.1 ${statusCode} ${statusText}\r\n${lines.join("")}\r\n`, "latin1");
}

/** Lets a socket send what it still has, then closes it, once its counterpart is gone. */
function closeAfter(counterpart: Duplex, socket: Duplex): void {
  counterpart.on("error", () => counterpart.destroy());
  counterpart.on("close", () => socket.end(() => socket.destroy()));
}
