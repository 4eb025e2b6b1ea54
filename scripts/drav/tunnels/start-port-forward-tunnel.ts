import { once } from "node:events";
import type { IncomingMessage } from "node:http";
import { createServer, type AddressInfo, type Socket } from "node:net";
import { createWebSocketStream, WebSocket } from "ws";
import { messageOf } from "../../stack/errors.ts";
import { buildDravUrl, DEFAULT_DRAV_API_BASE_URL, sessionPath } from "./drav-address.ts";
import { endWhenSilent } from "./end-when-silent.ts";
import { openFirstRequestGate } from "./first-request-gate.ts";

/** Asked anew for each connection; it may wait for a renewal. */
export type TokenSource = () => Promise<string | null> | string | null;

/** Why the provider refused or cut a connection last. */
export type UpstreamFailure = {
  closeCode: number | null;
  httpStatus: number | null;
  message: string;
};

export type PortForwardTunnel = {
  sessionId: string;
  remotePort: number;
  localPort: number;
  /** Null again once a connection has succeeded. */
  getLastUpstreamFailure: () => UpstreamFailure | null;
  stop: () => void;
};

type Options = {
  sessionId: string;
  /** The one in the sandbox. */
  remotePort: number;
  getAccessToken: TokenSource;
  apiUrl?: string | undefined;
  /** 0 lets the system choose. */
  localPort?: number | undefined;
  log?: (message: string) => void;
  pingIntervalMs?: number;
};

/** The session is gone or not for this user, nothing listens in the sandbox, or the provider failed. */
const RECORDED_CLOSE_CODES = [4001, 4002, 4011];
/** Proxies on the way drop what is silent for longer. */
const PING_INTERVAL_MS = 30_000;
const DIAL_TIMEOUT_MS = 30_000;
const MAX_KEPT_CHARACTERS = 300;

const REFUSAL = "HTTP/1.1 403 Forbidden\r\nConnection: close\r\nContent-Length: 0\r\n\r\n";

/**
 * Makes a port of a session's sandbox one of this machine. Each connection to it travels through a
 * WebSocket of its own.
 */
export async function startPortForwardTunnel({
  sessionId,
  remotePort,
  getAccessToken,
  apiUrl = DEFAULT_DRAV_API_BASE_URL,
  localPort = 0,
  log = (message) => console.error(`[drav-tunnel] ${message}`),
  pingIntervalMs = PING_INTERVAL_MS,
}: Options): Promise<PortForwardTunnel> {
  const address = buildTunnelWsUrl(apiUrl, sessionId, remotePort);
  const connections = new Set<Socket>();
  let lastFailure: UpstreamFailure | null = null;

  function refuse(local: Socket, message: string, httpStatus: number | null = null): void {
    lastFailure = { closeCode: null, httpStatus, message };
    local.end().resume();
  }

  async function readRefusal(answer: IncomingMessage, local: Socket): Promise<void> {
    const { statusCode = null, statusMessage } = answer;
    const message = await readStart(answer);
    log(`server rejected tunnel (${statusCode} ${statusMessage}): ${message}`);
    refuse(local, message, statusCode);
  }

  async function relay(local: Socket): Promise<void> {
    const token = await getAccessToken();
    if (local.destroyed) return;
    if (!token) {
      refuse(local, "Not signed in to DigitalOcean.", 401);
      return;
    }
    const upstream = new WebSocket(address, {
      headers: { Authorization: `Bearer ${token}` },
      perMessageDeflate: false,
      handshakeTimeout: DIAL_TIMEOUT_MS,
    });
    local.on("close", () => upstream.close());
    upstream
      .on("unexpected-response", (_request, answer) => {
        void readRefusal(answer, local).then(() => upstream.terminate());
      })
      .on("error", (error) => {
        const isKnown = local.writableEnded || local.destroyed;
        if (!isKnown) log(`tunnel dial failed: ${error.message}`);
      })
      .on("open", () => {
        lastFailure = null;
        sendOn(local, upstream);
      })
      .on("close", (code, reason) => {
        if (RECORDED_CLOSE_CODES.includes(code)) {
          lastFailure = { closeCode: code, httpStatus: null, message: reason.toString() };
        }
      });
    endWhenSilent(upstream, pingIntervalMs);
    // What the other side has sent before it closed still arrives. A half-close of the local side goes
    // nowhere: whoever has sent all gets the whole answer.
    createWebSocketStream(upstream)
      .on("error", () => local.end().resume())
      .on("end", () => local.resume())
      .pipe(local);
  }

  const server = createServer({ allowHalfOpen: true, noDelay: true }, (local) => {
    connections.add(local);
    local.on("error", () => local.destroy()).on("close", () => connections.delete(local));
    relay(local).catch((error: unknown) => refuse(local, messageOf(error)));
  });
  server.listen(localPort, "127.0.0.1");
  await once(server, "listening");
  server.on("error", (error) => log(`listener error: ${error.message}`));
  const { port } = server.address() as AddressInfo;
  log(`forwarding 127.0.0.1:${port} -> port ${remotePort} in session ${sessionId}`);

  return {
    sessionId,
    remotePort,
    localPort: port,
    getLastUpstreamFailure: () => lastFailure,
    stop() {
      server.close();
      for (const local of connections) local.destroy();
    },
  };
}

function buildTunnelWsUrl(apiUrl: string, sessionId: string, remotePort: number): string {
  if (!sessionId) throw new Error("sessionId is required");
  if (!Number.isInteger(remotePort) || remotePort < 1 || remotePort > 65535) {
    throw new Error(`Invalid remote port: ${remotePort}`);
  }
  const path = `${sessionPath(sessionId)}/port-forward/${remotePort}`;
  const address = buildDravUrl(apiUrl, path);
  const { protocol } = new URL(address);
  if (!/^https?:$/.test(protocol)) throw new Error(`Unsupported API URL scheme: ${protocol}`);
  return address.replace("http", "ws");
}

/** Sends what comes from this machine piece by piece: the next is read when the last is on its way. */
function sendOn(local: Socket, upstream: WebSocket): void {
  const admit = openFirstRequestGate();
  local.on("data", function send(piece: Buffer) {
    const admitted = admit(piece);
    if (admitted === "refused") {
      local.off("data", send).resume().end(REFUSAL);
      upstream.close();
    } else if (admitted.length > 0) {
      local.pause();
      // Also when it failed: what has no receiver is read to notice that the local side leaves.
      upstream.send(admitted, () => local.resume());
    }
  });
}

async function readStart(answer: IncomingMessage): Promise<string> {
  let text = "";
  try {
    for await (const piece of answer.setEncoding("utf8")) {
      text = (text + String(piece)).trimStart();
      if (text.length > MAX_KEPT_CHARACTERS) break;
    }
  } catch {
    // What has come has to do.
  }
  return text.trim().slice(0, MAX_KEPT_CHARACTERS);
}
