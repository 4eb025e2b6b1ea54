/*
 * Takes over the upgrade requests of an HTTP server and turns the accepted ones into event streams
 * that also receive messages. Origin, path and admission are checked before the handshake, while a
 * refusal can still be an HTTP answer; the key is checked after it, in the first frame. Only a
 * trusted socket gets its conversation looked up and its events sent. Sockets that have not shown
 * a key are held to limits of time, bytes and number, and a regular ping finds those that no
 * longer answer.
 */
import type { IncomingHttpHeaders, IncomingMessage, Server } from "node:http";
import type { Duplex } from "node:stream";
import { type RawData, type WebSocket, WebSocketServer } from "ws";
import { z } from "zod";
import { FOREIGN_ORIGIN } from "../../../server-kit/src/http/allowed-origins.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import type { ConversationStore } from "./conversation-store.ts";
import type { PostMessage } from "./post-message.ts";
import { Message } from "./start-request.ts";
import { transientState } from "./state-update.ts";
import { streamEvents } from "./stream-events.ts";

const KEY_WITHIN_MS = 5000;
const PING_MS = 30_000;
const MAX_FRAME_BYTES = 32_000_000;
/** Until its key has come, a connection may send this much, and so many may wait at a time. */
const MAX_KEY_BYTES = 10_000;
const MAX_WAITING = 500;
const CLOSE = { goingAway: 1001, failed: 1011, wrongKey: 4401, unknownConversation: 4404 };

const Auth = z.object({ type: z.literal("auth"), session_api_key: z.string() });

type Options = {
  store: ConversationStore;
  /**
   * Called with null, it tells whether the server does without a key.
   */
  isKey: (key: unknown) => boolean;
  isAllowedOrigin: (headers: IncomingHttpHeaders) => boolean;
  postMessage: PostMessage;
  /** Lets a connection in, or throws the `ApiError` with which it is refused. */
  admit: (path: string) => Promise<void>;
};

/** Serves "/sockets/session/:id", on which the events of a conversation arrive. */
export function acceptEventStreams(server: Server, options: Options): { close: () => void } {
  const { store, isKey, isAllowedOrigin, postMessage, admit } = options;
  const sockets = new WebSocketServer({ noServer: true, maxPayload: MAX_FRAME_BYTES });
  // Sockets that have been pinged and have not answered yet.
  const silent = new WeakSet<WebSocket>();
  const waiting = new Set<WebSocket>();

  async function upgrade(request: IncomingMessage, connection: Duplex, head: Buffer) {
    const { pathname, searchParams } = new URL(request.url ?? "", "http://server");
    const [, id] = /^\/sockets\/session\/([^/]+)$/.exec(pathname) ?? [];
    if (!isAllowedOrigin(request.headers)) throw new ApiError(403, FOREIGN_ORIGIN);
    if (!id) throw new ApiError(404, "Not found");
    await admit(pathname);
    // Only plain digits count. "4" asks for the events after number 4; a missing value or "-1"
    // becomes -1, which stands before the first event, number 0.
    const afterSeq = /^\d+$/.exec(searchParams.get("after_seq") ?? "");
    sockets.handleUpgrade(request, connection, head, (socket) => {
      if (!isKey(null)) limitUntilTrusted(socket, connection);
      welcome(socket, decodeURIComponent(id), afterSeq ? Number(afterSeq[0]) : -1);
    });
  }

  /** Who has shown no key yet gets little of the memory. */
  function limitUntilTrusted(socket: WebSocket, connection: Duplex): void {
    let received = 0;
    // Counts the raw bytes, because `maxPayload` would allow 32 million in one frame even before
    // the key. The listener takes itself off with the first chunk after the socket has left
    // `waiting`.
    connection.on("data", function count(chunk: Buffer) {
      received += chunk.length;
      if (!waiting.has(socket)) connection.off("data", count);
      else if (received > MAX_KEY_BYTES) socket.terminate();
    });
    waiting.add(socket);
    socket.on("close", () => waiting.delete(socket));
    // The page sends its key at once, so the one that has waited longest has none.
    const [oldest] = waiting;
    // A set keeps the order of insertion, so its first member has waited longest. The 501st socket
    // makes that one go, and its close event removes it from the set.
    if (waiting.size > MAX_WAITING) oldest?.terminate();
  }

  // Leads one socket from waiting to trusted. `begin` runs once: at the end of this method if no
  // key is needed, otherwise when the right key arrives. From then on, frames are messages for the
  // conversation.
  function welcome(socket: WebSocket, id: string, afterSeq: number): void {
    // Reports an error but leaves the socket open, so that one bad message does not cost the
    // client its stream.
    const refuse = (error: Error) => {
      socket.send(JSON.stringify({ type: "error", detail: error.message, code: "ServerError" }));
    };
    const begin = () => {
      void stream(socket, id, afterSeq).catch((error: Error) => {
        refuse(error);
        socket.close(CLOSE.failed);
      });
    };
    // A server without a key waits for none.
    let isTrusted = isKey(null);
    const patience = setTimeout(() => {
      if (!isTrusted) socket.close(CLOSE.wrongKey, "No session API key came.");
    }, KEY_WITHIN_MS);

    socket.on("close", () => clearTimeout(patience));
    // The socket closes itself after a frame that breaks the protocol.
    socket.on("error", () => {});
    socket.on("pong", () => silent.delete(socket));
    socket.on("message", (data) => {
      const frame = parseFrame(data);
      const auth = Auth.safeParse(frame).data;
      if (!isTrusted && isKey(auth?.session_api_key)) {
        // Set before the stream begins, so that a frame arriving while the conversation is still
        // opening is taken as a message and not as a second try at the key.
        isTrusted = true;
        waiting.delete(socket);
        begin();
      } else if (!isTrusted) {
        socket.close(CLOSE.wrongKey, "Invalid session API key");
      } else if (!auth) {
        // A trusted client's auth frame is passed over, not refused as a bad message: it may send
        // a key to a server that needs none.
        receive(id, frame).catch(refuse);
      }
    });
    if (isTrusted) begin();
  }

  async function stream(socket: WebSocket, id: string, afterSeq: number): Promise<void> {
    const conversation = store.find(id);
    // Told only after the key was accepted, so nobody without one learns which conversations
    // exist.
    if (!conversation) return socket.close(CLOSE.unknownConversation, "Conversation not found");
    const { feed } = await conversation.open();
    // A function, so that the state is read when the stream asks for it and not now.
    const currentState = () => transientState("full_state", conversation.info);
    streamEvents(socket, feed, { afterSeq, currentState });
  }

  async function receive(id: string, frame: unknown): Promise<void> {
    const message = Message.safeParse(frame);
    if (!message.success) throw new Error(`This is no message: ${z.prettifyError(message.error)}`);
    // Looked up anew for each message, since the conversation may have been deleted after the
    // stream began.
    const conversation = store.find(id);
    if (!conversation) throw new Error("This conversation is no longer here.");
    await postMessage(conversation, message.data);
  }

  // Each round marks a socket as silent and pings it, and the pong takes the mark away. A mark
  // that is still there 30 seconds later ends the socket, so a dead connection is gone within
  // about a minute.
  const pings = setInterval(() => {
    for (const socket of sockets.clients) {
      if (silent.has(socket)) socket.terminate();
      silent.add(socket);
      socket.ping();
    }
  }, PING_MS);

  server.on("upgrade", (request, connection, head) => {
    // Set before the checks, which wait: an error event without a listener would be thrown and
    // could end the process.
    connection.on("error", () => connection.destroy());
    upgrade(request, connection, head).catch((error: unknown) => {
      // An upgrade has no response object, so a refusal is written out by hand, such as "HTTP/1.1
      // 403 Refused" with the message as its body. Any other error just ends the connection.
      if (!(error instanceof ApiError)) return connection.destroy();
      const head = `HTTP/1.1 ${error.status} Refused\r\nConnection: close\r\n\r\n`;
      connection.end(head + error.message);
    });
  });

  return {
    close() {
      clearInterval(pings);
      for (const socket of sockets.clients) {
        socket.close(CLOSE.goingAway, "The server stops.");
        // A client that does not finish the closing handshake within half a second is cut off. The
        // timer does not keep the process alive.
        setTimeout(() => socket.terminate(), 500).unref();
      }
    },
  };
}

/** Whatever is no JSON text is as little a message as an empty frame. */
function parseFrame(data: RawData): unknown {
  try {
    return JSON.parse(String(data as Buffer));
  } catch {
    return null;
  }
}
