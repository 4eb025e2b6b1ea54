/*
 * Joins WebSockets to the TCP servers behind sessions, on the upgrade event of an HTTP server.
 * `upgrade` first checks the caller, the path and the port inside the interceptor, and what fails
 * there is answered as plain HTTP by `refuse`. After the handshake `findObstacle` decides whether
 * the socket closes with a code or `forward` pipes it to the session's guest. Forwarded sockets
 * are kept in the session's `connections`, through which a pause or an end reaches them.
 */
import { type IncomingMessage, type Server, STATUS_CODES } from "node:http";
import { connect } from "node:net";
import type { Duplex } from "node:stream";
import { createWebSocketStream, type WebSocket, WebSocketServer } from "ws";
import { ApiError, type ApiAnswer } from "../../server-kit/src/http/route.ts";
import type { Interceptor } from "../../server-kit/src/http/serve-api.ts";
import type { Accounts, Team } from "./accounts.ts";
import { type Closing, GONE, type Session, type Sessions } from "./sessions.ts";

/** The only port on which something of a session listens. */
const AGENT_SERVER_PORT = 8000;

/**
 * The id is still percent-encoded here and is decoded before the lookup.
 */
const PATH = /^\/v2\/agents\/sessions\/([^/]+)\/port-forward\/(\d+)$/;

type Options = { accounts: Accounts; sessions: Sessions; intercept: Interceptor };

/** Takes connections to the ports of sessions, each through a WebSocket. */
export function acceptPortForwards(server: Server, { accounts, sessions, intercept }: Options) {
  const sockets = new WebSocketServer({ noServer: true });

  /** Why a connection ends at once, if it does. */
  function findObstacle(session: Session | undefined, team: Team, port: number): Closing | null {
    // A session of another team gets the same answer as an unknown id.
    if (session?.team !== team) return { code: 4001, reason: "There is no such session." };
    // Comes before the status checks, so a closing that was set wins even while the session is
    // READY.
    if (session.closing) return session.closing;
    if (/^(DESTROY|FAILED)/.test(session.status)) return GONE;
    if (session.status !== "READY") return { code: 4011, reason: "The session is not ready." };
    // After a resume the session is READY before its port opens. With steps of 500 ms and a
    // sandbox that resumes at once, it is READY after about 500 ms but is refused with 4002 until
    // 1000 ms.
    if (port === AGENT_SERVER_PORT && Date.now() >= session.opensAt) return null;
    return { code: 4002, reason: `Nothing accepts connections on port ${port}.` };
  }

  function forward(socket: WebSocket, session: Session): void {
    const { connections } = session;
    connections.add(socket);
    session.lastUsedAt = new Date();
    const [host, port] = session.guest.split(":");
    const guest = connect({ host, port: Number(port), noDelay: true });
    // Serves only until the guest is connected. A later error closes the socket without a code, so
    // 4002 keeps meaning that nothing was reached.
    const refuseGuest = (error: Error) => socket.close(4002, error.message);
    guest
      .on("error", refuseGuest)
      .on("connect", () => guest.off("error", refuseGuest).on("error", () => socket.close()));
    // An error event without a listener would be thrown and could end the process.
    const stream = createWebSocketStream(socket).on("error", () => {});
    stream.pipe(guest).pipe(stream);
    // Either side may end first. Dropping the socket here keeps `connections` to open ones, and
    // destroying the guest keeps its TCP connection from outliving the client.
    socket.on("close", () => {
      connections.delete(socket);
      guest.destroy();
    });
  }

  async function upgrade(request: IncomingMessage, connection: Duplex, head: Buffer) {
    const { pathname, searchParams } = new URL(request.url ?? "", "http://provider");
    const left = new AbortController();
    // Aborts the call's signal if the client leaves while the interceptor still holds the answer
    // back.
    connection.on("error", () => {}).on("close", () => left.abort());
    const call = {
      method: "GET",
      path: pathname,
      params: {},
      query: searchParams,
      headers: request.headers,
      json: async () => null,
      body: request,
      signal: left.signal,
    };
    const answer = await intercept(call, async () => {
      const team = accounts.teamOf(request.headers);
      // The token is checked first, so a bad one gives 401 even on a wrong path. Without a match
      // `port` stays undefined, which gives 404.
      const [, id = "", port] = PATH.exec(pathname) ?? [];
      if (!port) throw new ApiError(404, "Not found");
      if (Number(port) < 1024 || Number(port) > 65535) throw new ApiError(400, "Invalid port");
      const session = sessions.find(decodeURIComponent(id));
      // The handshake is completed even for a session that can't be reached, because a close code
      // and its reason can only be sent over an open WebSocket.
      sockets.handleUpgrade(request, connection, head, (socket) => {
        const obstacle = findObstacle(session, team, Number(port));
        if (obstacle || !session) socket.close(obstacle?.code, obstacle?.reason);
        else forward(socket, session);
      });
      // The handshake writes its own response, so 101 only tells the code below to write nothing
      // more.
      return { status: 101, json: null };
    }).catch((error: unknown): ApiAnswer => {
      // Other errors go on to the upgrade listener, which destroys the connection.
      if (error instanceof ApiError) return { status: error.status, json: error.message };
      throw error;
    });
    if (answer.status !== 101) refuse(connection, answer);
  }

  server.on("upgrade", (request, connection: Duplex, head) => {
    upgrade(request, connection, head).catch(() => connection.destroy());
  });
  return {
    close(): void {
      // The HTTP server's `closeAllConnections` leaves upgraded connections alone, so they have to
      // be ended here.
      for (const socket of sockets.clients) socket.terminate();
    },
  };
}

/**
 * An upgrade event comes with a bare stream and no response object, so the answer is written out
 * by hand. The length is counted in bytes, as "é" is one character but two bytes.
 */
function refuse(connection: Duplex, answer: ApiAnswer): void {
  const content = "json" in answer ? answer.json : "";
  const text = typeof content === "string" ? content : JSON.stringify(content);
  const head = [
    `HTTP/1.1 ${answer.status} ${STATUS_CODES[answer.status ?? 0] ?? ""}`,
    "Content-Type: text/plain; charset=utf-8",
    `Content-Length: ${Buffer.byteLength(text)}`,
    "Connection: close",
  ];
  connection.end(`${head.join("\r\n")}\r\n\r\n${text}`);
}
