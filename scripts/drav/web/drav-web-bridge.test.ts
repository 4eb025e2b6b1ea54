/*
 * Runs the bridge in a real HTTP server on loopback and checks what callers see of it: statuses,
 * bodies, headers and WebSocket messages. Each test starts its own pair of servers, one with the
 * bridge and one that plays the agent server in the sandbox, and a stubbed service points the
 * session "my/session" at the second one's port. Requests thus go through admission, routing and
 * proxy as they would in use, and the agent server echoes what reached it or sends headers that
 * the bridge has to change.
 */
import { once } from "node:events";
import { createServer, type IncomingMessage, request, type RequestListener } from "node:http";
import type { AddressInfo } from "node:net";
import { json } from "node:stream/consumers";
import { expect, test } from "vitest";
import { WebSocket, WebSocketServer } from "ws";
import { addressForTest } from "../../address-for-test.ts";
import { DravApiError } from "../drav-api-error.ts";
import type { DravTunnelBridge } from "../drav-tunnel-bridge.ts";
import { createDravWebBridge } from "./drav-web-bridge.ts";

const KEY = { "X-Session-API-Key": "key" };

/** The bridge in a server, and behind it the session "my/session" with this agent server. */
async function start(agentServer: RequestListener = () => {}) {
  const sandbox = createServer(agentServer);
  await addressForTest(sandbox.listen(0, "127.0.0.1"));
  const { port } = sandbox.address() as AddressInfo;
  const calls: unknown[][] = [];
  const service = {
    // The slash in the id makes the tests prove that ids are encoded in addresses and decoded
    // again; any other id has no tunnel and is answered with 409.
    getTunnel: (id: string) =>
      id === "my/session" ? { status: "connected", localPort: port } : null,
    openTunnel: async ({ sessionId }: { sessionId: string }) => ({ sessionId, host: "loopback" }),
    // Hands its options back, so that a test can read which redirect address the bridge chose.
    beginSignIn: async (options: object) => options,
    signOut: async (...args: unknown[]) => void calls.push(args),
    // This error carries a status and the one of `createSession` carries none: the first must
    // reach the caller as 400, the second as 500.
    async createVelquinAgent() {
      throw new DravApiError("Give the agent a name.", 400);
    },
    async createSession() {
      throw new Error("DigitalOcean returned no session.");
    },
    // Stands on the service so that "/drav/rpc/dispose" is refused for not being offered, not for
    // lack of such a method.
    dispose: async () => {},
  };
  const bridge = createDravWebBridge({
    service: service as unknown as DravTunnelBridge,
    key: "key",
    host: "127.0.0.1",
    env: {},
  });
  const server = createServer((incoming, response) => {
    // A false return means that the bridge has not touched the response, so the server has to
    // answer itself.
    if (!bridge.handleHttp(incoming, response)) response.end("the page");
  });
  server.on("upgrade", (incoming, socket, head) => bridge.handleUpgrade(incoming, socket, head));
  const address = await addressForTest(server.listen(0, "127.0.0.1"));
  return { address, bridge, sandbox, calls };
}

/** As `fetch`, which does not let us choose the Host header. */
async function ask(address: string, path: string, { method = "POST", headers = {}, body = "" }) {
  const outgoing = request(address + path, { method, headers }).end(body);
  const [answer] = (await once(outgoing, "response")) as [IncomingMessage];
  return { status: answer.statusCode, body: await json(answer) };
}

test("tells whoever it does not serve why", async () => {
  const { address } = await start();
  const refusal = async (path: string, options: object = {}) => {
    // The options replace the headers as a whole: a case that passes its own must repeat the key,
    // and `headers: {}` asks without one.
    const { status, body } = await ask(address, path, { headers: KEY, ...options });
    return `${status} ${(body as { error: { message: string } }).error.message}`;
  };
  const rpc = "/drav/rpc/signOut";
  const origin = "http://localhost:1";
  // The right key does not help a page of another origin, because the origin is checked before the
  // key.
  expect(await refusal(rpc, { headers: { ...KEY, origin } })).toBe(
    "403 cross-origin request refused",
  );
  expect(await refusal(rpc, { headers: { ...KEY, host: "evil.example" } })).toMatch(/^403/);
  expect(await refusal(rpc, { headers: {} })).toBe("401 session key required");
  expect(await refusal(rpc, { method: "GET" })).toBe("405 use POST");
  expect(await refusal("/drav/rpc/signInWithOAuth")).toBe("404 unknown method signInWithOAuth");
  expect(await refusal("/drav/rpc/dispose")).toBe("404 unknown method dispose");
  expect(await refusal(rpc, { body: "{" })).toBe("400 request body is not valid JSON");
  // "null" parses, but taking `args` out of it throws a TypeError, which must count as a bad body
  // and not as a failure of the server.
  expect(await refusal(rpc, { body: "null" })).toMatch(/^400/);
  expect(await refusal("/drav/else")).toBe("404 not found");
  expect(await refusal("/drav/sessions/")).toBe("404 not found");
  expect(await refusal("/drav/sessions/%zz/x")).toBe("400 malformed session id in path");
  expect(await refusal("/drav/sessions/gone")).toBe("409 session gone is not connected");
  expect(await refusal("/drav/rpc/createVelquinAgent")).toBe("400 Give the agent a name.");
  expect(await refusal("/drav/rpc/createSession")).toBe("500 DigitalOcean returned no session.");
  // Without the slash at the end the address is not below "/drav/", so it goes to the page's
  // server and needs no key.
  expect(await (await fetch(`${address}/drav`)).text()).toBe("the page");
});

test("a browser that has shown the key once is admitted by its cookie", async () => {
  const { address, calls } = await start(
    (_request, response) => void response.end("in the sandbox"),
  );
  // JSON has no undefined: the gap travels as null, and the operation must still receive
  // undefined, or its default values would not apply.
  const body = JSON.stringify({ args: ["id", undefined, "more"] });
  const answer = await fetch(`${address}/drav/rpc/signOut`, { method: "POST", headers: KEY, body });
  expect(await answer.json()).toEqual({ result: null });
  expect(calls).toEqual([["id", undefined, "more"]]);

  const [setCookie = ""] = answer.headers.getSetCookie();
  expect(setCookie).toMatch(/^drav_web_auth=[\da-f]{64}; HttpOnly; SameSite=Strict; Path=\/drav$/);
  const [cookie = ""] = setCookie.split(";");
  const session = `${address}/drav/sessions/my%2Fsession`;
  // One character too many gives another length, which has to end in 401: `timingSafeEqual` throws
  // on buffers of unequal length.
  expect((await fetch(session, { headers: { cookie: `${cookie}0` } })).status).toBe(401);
  const admitted = await fetch(session, { headers: { cookie: `a=b; ${cookie}` } });
  expect(await admitted.text()).toBe("in the sandbox");
});

test.each([
  ["localhost:8000", "http://localhost:8000", true],
  ["[::1]:8000", "http://[::1]:8000", true],
  ["app.localhost:8000", "http://127.0.0.1:8000", false],
  ["app.localhost", "http://127.0.0.1", false],
])("a sign-in from a page on %s returns to %s", async (host, origin, returnsHere) => {
  const { address } = await start();
  const headers = { ...KEY, host };
  expect(await ask(address, "/drav/rpc/beginSignIn", { headers })).toMatchObject({
    body: { result: { redirectUri: `${origin}/drav/oauth/callback`, returnsHere } },
  });
});

test("a session lies below the page's own address, and so do its conversations", async () => {
  const secret = ["authorization", "cookie", "x-session-api-key"];
  const { address } = await start((incoming, response) => {
    response.setHeader("Content-Type", "application/json");
    const own = "http://10.0.0.5:8000/base/api/conversations";
    // A header that did not arrive is undefined and becomes null in this array, so the three nulls
    // expected below mean that no secret reached the sandbox.
    response.end(
      JSON.stringify({
        asked: [incoming.url, ...secret.map((name) => incoming.headers[name])],
        items: [{ conversation_url: `${own}/1?x`, text: own }, { conversation_url: `${own}x` }],
      }),
    );
  });
  // With several proxies the header is a list, and its first entry counts: "https, http" gives an
  // https address. The stub's own host, "loopback", must be replaced.
  const { body } = await ask(address, "/drav/rpc/openTunnel", {
    headers: { ...KEY, "X-Forwarded-Proto": "https, http" },
    body: JSON.stringify({ args: [{ sessionId: "my/session" }] }),
  });
  const session = `${address}/drav/sessions/my%2Fsession`;
  expect(body).toEqual({
    result: { sessionId: "my/session", host: session.replace("http", "https") },
  });

  const own = "http://10.0.0.5:8000/base/api/conversations";
  const headers = { ...KEY, Authorization: "Basic the proxy's", Cookie: "a=b" };
  // The part before "/api/conversations" is exchanged, "/base" included, and "/1?x" stays. The
  // same address under `text` is left alone, and so is "conversationsx", where the path merely
  // begins alike.
  expect(await (await fetch(`${session}?a=%2F`, { headers })).json()).toEqual({
    asked: ["/?a=%2F", null, null, null],
    items: [
      { conversation_url: `${session}/api/conversations/1?x`, text: own },
      { conversation_url: `${own}x` },
    ],
  });
});

test("what a sandbox answers acts on nothing but its own address", async () => {
  const answers: Record<string, Record<string, string | string[]>> = {
    "/page": {
      "Content-Type": "text/html",
      "Content-Security-Policy": ["sandbox allow-same-origin", "img-src *"],
      "Set-Cookie": ["a=1", "b=2"],
      "Clear-Site-Data": '"storage"',
      "Service-Worker-Allowed": "/",
    },
    "/pdf": { "Content-Type": "application/pdf; name=x" },
    "/page-as-pdf": { "Content-Type": ["application/pdf", "text/html"] },
  };
  const { address } = await start((incoming, response) => {
    const { pathname, searchParams } = new URL(incoming.url ?? "", "http://sandbox");
    const location = searchParams.get("to");
    // With "to" in the query the sandbox redirects there; otherwise the path picks one of the
    // prepared header sets.
    const headers = location === null ? answers[pathname] : { Location: location };
    response.writeHead(location === null ? 200 : 307, headers).end();
  });
  const session = `${address}/drav/sessions/my%2Fsession`;
  // Without "manual", `fetch` would follow the redirect and its Location header could not be read.
  const headersOf = async (path: string) =>
    Object.fromEntries((await fetch(session + path, { headers: KEY, redirect: "manual" })).headers);

  const sandbox = "sandbox allow-scripts allow-forms allow-popups";
  const page = await headersOf("/page");
  // The bridge's policy is added after the sandbox's own ones. Browsers enforce every policy in
  // the list, so "allow-same-origin" in the first can't loosen the last. The cookie that remains
  // is the bridge's, set because the request showed the key.
  expect(page).toMatchObject({
    "x-content-type-options": "nosniff",
    "content-security-policy": `sandbox allow-same-origin, img-src *, ${sandbox}`,
    "set-cookie": expect.stringMatching(/^drav_web_auth=[^,]*$/),
  });
  expect(page).not.toHaveProperty("clear-site-data");
  expect(page).not.toHaveProperty("service-worker-allowed");
  // Two content types must come out as the PDF type alone: this answer goes without the sandbox
  // policy, so it must not be shown as HTML.
  for (const path of ["/pdf", "/page-as-pdf"]) {
    const pdf = await headersOf(path);
    expect(pdf).toMatchObject({
      "content-type": "application/pdf",
      "x-content-type-options": "nosniff",
    });
    expect(pdf).not.toHaveProperty("content-security-policy");
  }

  // Targets resolve against the requested path "/a/b": "next" becomes "/a/next", and ".." stops at
  // the root, still below the session. Absolute addresses lose their host and keep their path.
  // Schemes other than http and https lose the header.
  const redirects: [to: string, below?: string][] = [
    ["next?x#y", "/a/next?x#y"],
    ["/drav/rpc/signOut", "/drav/rpc/signOut"],
    ["../../../rpc/signOut", "/rpc/signOut"],
    [`${address}/drav/rpc/signOut`, "/drav/rpc/signOut"],
    ["//evil.example/x", "/x"],
    ["javascript:alert(1)"],
  ];
  for (const [to, below] of redirects) {
    const { location } = await headersOf(`/a/b?to=${encodeURIComponent(to)}`);
    expect([to, location]).toEqual([to, below && session + below]);
  }
});

test("WebSockets reach the session with the key, and end with the bridge", async () => {
  const { address, bridge, sandbox } = await start();
  const agents = new WebSocketServer({ server: sandbox });
  // Adds a cookie to the handshake's answer, which the bridge must take out on WebSockets as well.
  agents.on("headers", (headers) => headers.push("Set-Cookie: a=1"));
  agents.on("connection", (socket, { url }) => socket.send(String(url)));
  const open = (path: string, headers: object = KEY) =>
    new WebSocket(address.replace("http", "ws") + path, { headers: { ...headers } });
  // The client reports a refused handshake as an error whose message ends with the status, so the
  // digits at its end are what the bridge answered.
  const refusal = async (path: string, headers?: object) =>
    String((await once(open(path, headers), "error"))[0]).match(/\d+$/)?.[0];

  expect(await refusal("/drav/sessions/my%2Fsession/x", { ...KEY, origin: "null" })).toBe("403");
  expect(await refusal("/drav/sessions/my%2Fsession/x", {})).toBe("401");
  expect(await refusal("/drav/sessions/%zz/x")).toBe("400");
  // The health check is answered over HTTP alone; an upgrade below "/drav/" leads to a session or
  // nowhere.
  expect(await refusal("/drav/health")).toBe("404");
  expect(await refusal("/drav/sessions/gone/x")).toBe("409");

  const socket = open("/drav/sessions/my%2Fsession/sockets/events?x=1");
  // Listens before the first await, since "upgrade" fires before any message and would be missed
  // afterwards.
  const upgrade = once(socket, "upgrade") as Promise<[IncomingMessage]>;
  expect(String((await once(socket, "message"))[0])).toBe("/sockets/events?x=1");
  expect((await upgrade)[0].headers).not.toHaveProperty("set-cookie");
  // `once` is called first, so the listener is in place when the bridge ends the socket. The
  // stub's `dispose` does nothing, so the close comes from the bridge itself.
  await Promise.all([once(socket, "close"), bridge.dispose()]);
});
