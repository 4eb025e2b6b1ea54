import { randomBytes } from "node:crypto";
import { once } from "node:events";
import {
  createServer,
  type IncomingHttpHeaders,
  type IncomingMessage,
  request as sendRequest,
  type ServerResponse,
} from "node:http";
import type { AddressInfo } from "node:net";
import { pipeline } from "node:stream/promises";
import type { AppBackendSession } from "@velquin/agent-server-client";

/**
 * After its last request. Whoever learns the address of a view can use it for so long, but a view that
 * has stood open overnight has to take what its user types in the morning.
 */
const SESSION_MS = 24 * 3_600_000;
/** The proxies in front of this server don't wait longer, either. */
const SILENCE_MS = 120_000;

/**
 * All apps share this server's host and port, and cookies know only the host. So a view gets no origin:
 * it reaches neither another one, nor what the browser keeps for the page.
 */
const SANDBOX = "allow-forms allow-modals allow-popups allow-scripts";

/** Sent with every answer, whatever the app says. */
const OWN_HEADERS = {
  // For a view that the user opens in a tab of its own.
  "Content-Security-Policy": `sandbox ${SANDBOX}`,
  "X-Content-Type-Options": "nosniff",
  "Referrer-Policy": "no-referrer",
  // Without an origin a view is a stranger to its own server, too.
  "Access-Control-Allow-Origin": "*",
};

/** They are about the page, or about the connection to this server. */
const NOT_FOR_APPS =
  /^(cookie|x-session-api-key|origin|referer|host|connection|upgrade|forwarded|x-forwarded-.*)$/;
/** With others an app could set cookies for the page, empty its storage, or bind its host to https. */
const FROM_APPS =
  /^(accept-ranges|cache-control|content-(disposition|encoding|language|length|range|type)|etag|expires|last-modified|location|retry-after|vary)$/;

const pick = (headers: IncomingHttpHeaders, isWanted: (name: string) => boolean) =>
  Object.fromEntries(Object.entries(headers).filter(([name]) => isWanted(name)));

/** Names the client that opens a session. Other windows may show the same app. */
const CLIENT_HEADER = "x-app-view-client";

type Session = { app: string; client: unknown; endsAt: number };

type Options = {
  host: string;
  /** Another one when it is taken. */
  port: number;
  /** The socket on which an app's program listens, or null. */
  socketOf: (app: string) => string | null;
};

/** Shows what the programs of apps serve, each below an address that only its session knows. */
export async function serveAppViews({ host, port, socketOf }: Options) {
  const sessions = new Map<string, Session>();

  function findTarget({ url = "" }: IncomingMessage) {
    const [, token = "", path = ""] = /^\/([\w-]+)(\/.*)$/s.exec(url) ?? [];
    const session = sessions.get(token);
    if (!session || session.endsAt < Date.now()) return null;
    session.endsAt = Date.now() + SESSION_MS;
    const socketPath = socketOf(session.app);
    return socketPath ? { socketPath, path } : null;
  }

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { method, headers } = request;
    const target = findTarget(request);
    if (!target)
      return refuse(response, 404, "This view has ended. Reload the page that shows it.");
    if (method === "OPTIONS" && headers["access-control-request-method"]) {
      response.writeHead(204, {
        ...OWN_HEADERS,
        "Access-Control-Allow-Methods": headers["access-control-request-method"],
        "Access-Control-Allow-Headers": headers["access-control-request-headers"] ?? "",
      });
      response.end();
      return;
    }
    const passedOn = pick(headers, (name) => !NOT_FOR_APPS.test(name));
    const outgoing = sendRequest({
      ...target,
      method,
      headers: passedOn,
      timeout: SILENCE_MS,
      // A kept connection may be closed by the app just when it is used again.
      agent: false,
    });
    outgoing.on("error", () => {}).on("timeout", () => outgoing.destroy());
    response.on("close", () => outgoing.destroy());
    // Ending it would write once more, which fails when the app has all it was promised, has answered
    // and hung up.
    request.pipe(outgoing, { end: !Number(headers["content-length"]) });
    const [incoming] = (await once(outgoing, "response")) as [IncomingMessage];
    response.writeHead(incoming.statusCode ?? 502, {
      ...pick(incoming.headers, (name) => FROM_APPS.test(name)),
      ...OWN_HEADERS,
    });
    await pipeline(incoming, response);
  }

  const server = createServer((request, response) => {
    answer(request, response).catch(() => {
      if (response.headersSent) response.destroy();
      else refuse(response, 502, "The app does not answer. Try again, or switch it off and on.");
    });
  });
  const listen = async (wanted: number) => {
    server.listen(wanted, host);
    await once(server, "listening");
  };
  await listen(port).catch(async () => listen(0));

  /** By the name under which the browser has reached this server. */
  function addressFor(headers: IncomingHttpHeaders): string {
    const [name, scheme] = ["x-forwarded-host", "x-forwarded-proto"].map(
      (header) => String(headers[header] ?? "").split(",", 1)[0],
    );
    const address = `${scheme === "https" ? "https" : "http"}://${name || headers.host}`;
    const url = new URL(URL.canParse(address) ? address : "http://localhost");
    url.port = String((server.address() as AddressInfo).port);
    return url.origin;
  }

  return {
    addressFor,
    open(app: string, headers: IncomingHttpHeaders): AppBackendSession {
      for (const [token, { endsAt }] of sessions) {
        if (endsAt < Date.now()) sessions.delete(token);
      }
      const token = randomBytes(32).toString("base64url");
      const endsAt = Date.now() + SESSION_MS;
      sessions.set(token, { app, client: headers[CLIENT_HEADER], endsAt });
      return {
        ingress_url: `${addressFor(headers)}/${token}/`,
        expires_at: new Date(endsAt).toISOString(),
        iframe_sandbox: SANDBOX,
      };
    },
    /** Ends the sessions of one client, or of all. */
    revoke(app: string, headers: IncomingHttpHeaders = {}): void {
      const client = headers[CLIENT_HEADER];
      for (const [token, session] of sessions) {
        if (session.app === app && (!client || session.client === client)) sessions.delete(token);
      }
    },
    async close(): Promise<void> {
      const closed = once(server, "close");
      server.close();
      server.closeAllConnections();
      await closed;
    },
  };
}

function refuse(response: ServerResponse, status: number, text: string): void {
  response.writeHead(status, { ...OWN_HEADERS, "Content-Type": "text/plain; charset=utf-8" });
  response.end(text);
}
