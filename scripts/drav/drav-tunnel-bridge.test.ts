/*
 * Drives the bridge as its callers do, over real HTTP and WebSocket connections. Its API requests
 * pass through a small proxy that writes them down and can lose a request or an answer, then go on
 * to a local provider whose sessions lead to a greeting server. Tests steer the provider directly,
 * past the proxy, so the recorded requests are only those of the bridge. Two teams and a token
 * without access show which sign-in a session depends on.
 */
import { createServer } from "node:http";
import { expect, onTestFinished, test, vi } from "vitest";
import { startManagedAgents } from "../../platform/managed-agents/src/start-managed-agents.ts";
import { addressForTest } from "../address-for-test.ts";
import { createProxyHandlers } from "../proxy-utils.ts";
import { createDravTunnelBridge } from "./drav-tunnel-bridge.ts";

const TEAM_A = { token: "a".repeat(64) };
const TEAM_B = { token: "b".repeat(64) };
const NO_ACCESS = { token: "c".repeat(64) };

/**
 * With a lost request the provider has done nothing; with a lost answer it has done the work and
 * the caller can't know.
 */
type Fault = "request lost" | "answer lost";

/** A service in front of a provider whose sessions all lead to one server that greets. */
async function start() {
  const guest = createServer((_request, response) => void response.end("hello"));
  const provider = await startManagedAgents({
    guest: new URL(await addressForTest(guest.listen(0, "127.0.0.1"))).host,
    stepMs: 1,
    isControlled: true,
  });
  onTestFinished(() => provider.close());

  // An object, so that a test can replace findFault while the proxy is running; the proxy looks it
  // up for each request.
  const way = { findFault: (_request: string): Fault | undefined => undefined };
  const requests: string[] = [];
  const { proxyHttp, proxyWebSocket } = createProxyHandlers();
  const server = createServer((request, response) => {
    const line = `${request.method} ${request.url}`;
    // Written down before a fault is applied, so lost requests count too.
    requests.push(line);
    const fault = way.findFault(line);
    if (fault === "request lost") return void request.destroy();
    // The answer is dropped only after the provider has given it, so a session that was asked for
    // exists by then.
    proxyHttp(request, response, provider.address, {
      onResponse: fault && (async () => void response.destroy()),
    });
  });
  server.on("upgrade", (request, socket, head) =>
    proxyWebSocket(request, socket, head, provider.address),
  );
  const address = await addressForTest(server.listen(0, "127.0.0.1"));
  // Only the API address leads through the proxy. Sign-in requests go straight to the provider and
  // never appear in the list.
  const service = createDravTunnelBridge({
    userDataPath: null,
    env: {
      DRAV_API_BASE_URL: address,
      DRAV_OAUTH_BASE_URL: provider.address,
      DO_OAUTH_CLIENT_ID: "client",
    },
  });
  onTestFinished(() => service.dispose());
  const change = (path: string, values: object) =>
    fetch(`${provider.address}/__stand-in/${path}`, {
      method: "PATCH",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(values),
    });
  // Plans the answer to a coming request that matches the method and path, in place of the
  // provider's usual one.
  const plan = (answer: object) =>
    fetch(`${provider.address}/__stand-in/answers`, {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(answer),
    });
  return { service, way, requests, change, plan };
}

async function startSignedIn() {
  const started = await start();
  await started.service.savePat(TEAM_A);
  const { configs } = await started.service.listAgentConfigs();
  return { ...started, configId: configs[0]?.id ?? "" };
}

test("keeps only what the provider accepts", async () => {
  const { service } = await start();
  await expect(service.openTunnel({ sessionId: "x" })).rejects.toMatchObject({
    message: "Sign in to DigitalOcean first.",
    status: 401,
  });
  expect(service.getTunnel("x")).toBeNull();
  // The second token has 64 characters like a good one, so its length can't be what gives it away.
  for (const token of ["short", "a\n".repeat(32)]) {
    await expect(service.savePat({ token })).rejects.toThrow("does not look like");
  }

  await service.savePat(TEAM_A);
  // The same token again changes the label, trimmed, and adds no second connection.
  await service.savePat({ ...TEAM_A, label: " again " });
  await expect(service.savePat(NO_ACCESS)).rejects.toThrow("no access to managed agents");
  const state = await service.getAuthState();
  expect(state.connections).toMatchObject([
    { kind: "pat", label: "again", teamName: "Mock Team A" },
  ]);
  expect(state).toMatchObject({ active: state.connections[0], canUseOAuth: true });
  // This state goes to the page, which may learn of a connection but not its token.
  expect(JSON.stringify(state)).not.toContain(TEAM_A.token);
  expect(await service.signOut()).toMatchObject({ connections: [], active: null });
});

test("signs a browser in with the address to which the provider has sent it", async () => {
  const { service } = await start();
  const approve = async ({ authorizeUrl }: { authorizeUrl: string }) => {
    // The redirect isn't followed, since nothing has to listen at the callback. Its address is
    // what a user would copy from the browser.
    const answer = await fetch(`${authorizeUrl}&decision=approve`, { redirect: "manual" });
    return answer.headers.get("location") ?? "";
  };
  const redirectUri = "http://localhost:8000/drav/oauth/callback";
  const first = await service.beginSignIn({ redirectUri });
  const second = await service.beginSignIn({ redirectUri });
  const address = await approve(first);

  await expect(service.completeSignIn(redirectUri)).rejects.toThrow("no sign-in code in it");
  // The address belongs to the first attempt. Refusing it here must not use it up, because the
  // same address completes that attempt below.
  await expect(service.completeSignIn(address, second.attemptId)).rejects.toThrow(
    "That address isn't from this sign-in.",
  );
  // Begun before the return is handled, so it is the completion that wakes it.
  const progress = service.awaitSignIn(first.attemptId);
  const authState = await service.completeSignIn(address, first.attemptId);
  expect(authState.active).toMatchObject({ kind: "oauth", teamName: "Mock Team A" });
  expect(await progress).toEqual({ status: "done", message: null, authState });
  await expect(service.completeSignIn(address)).rejects.toThrow("no longer open");

  // Makes a refusal out of the approved address: the state stays, so the attempt is found, and an
  // error takes the place of the code.
  const denied = new URL(await approve(second));
  denied.search = `?state=${denied.searchParams.get("state")}&error=access_denied`;
  await expect(service.completeSignIn(denied.href)).rejects.toThrow("access_denied");
  expect(await service.awaitSignIn(second.attemptId)).toMatchObject({ status: "failed" });
});

test("opens a tunnel to a session with the sign-in that opened it", async () => {
  const { service, requests, configId, change, plan } = await startSignedIn();
  const { session_id: sessionId } = await service.createSession(configId, "one");
  // Drops the requests of the sign-in and the start, so that the check below sees those of the two
  // openings alone.
  requests.length = 0;
  const [tunnel, same] = await Promise.all([
    service.openTunnel({ sessionId }),
    service.openTunnel({ sessionId }),
  ]);
  expect(tunnel).toMatchObject({ status: "connected", remotePort: 8000, transport: "tunnel" });
  expect(same.host).toBe(tunnel.host);
  // It was seen ready a moment ago.
  expect(requests).toEqual([]);
  // Without "close", fetch could reuse an open connection, and a greeting would say nothing about
  // whether the tunnel still takes new ones.
  const greet = async () => (await fetch(tunnel.host, { headers: { connection: "close" } })).text();
  expect(await greet()).toBe("hello");

  // The pause happens at the provider, unknown to the bridge. Opening the tunnel again has to
  // bring the session back, which may take a moment.
  await change(`sessions/${sessionId}`, { status: "PAUSED" });
  await service.openTunnel({ sessionId });
  await vi.waitFor(async () => expect(await greet()).toBe("hello"));

  // A refused destroy leaves the session running, so its tunnel has to stay as well; the greeting
  // further down proves it.
  await plan({ method: "DELETE", path: "/v2/agents/sessions/*", status: 409, body: null });
  await expect(service.destroySession(sessionId)).rejects.toMatchObject({ status: 409 });
  const { active } = await service.getAuthState();
  await service.savePat(TEAM_B);
  // Without an id this signs out the active connection, now team B. The tunnel hangs on team A and
  // stays until that one is signed out by its id.
  await service.signOut();
  expect(await greet()).toBe("hello");
  await service.signOut(active?.id);
  expect(service.getTunnel(sessionId)).toBeNull();
  await expect(greet()).rejects.toThrow("fetch failed");
});

test("asks all sign-ins for a session, whichever team is the active one", async () => {
  const { service, configId } = await startSignedIn();
  const { session_id: sessionId } = await service.createSession(configId, "one");
  const ofTeamA = (await service.getAuthState()).active?.id ?? "";
  await service.openTunnel({ sessionId });
  // Without this, the next opening could return the tunnel that is there already and wouldn't have
  // to look for the session's team.
  await service.closeTunnel(sessionId);

  const { active: ofTeamB } = await service.savePat(TEAM_B);
  const { host } = await service.openTunnel({ sessionId });
  expect(await (await fetch(host)).text()).toBe("hello");
  // Finding the session through team A must not make that team the active one.
  expect((await service.getAuthState()).active).toEqual(ofTeamB);
  await service.destroySession(sessionId);
  expect(await service.getSession(sessionId)).toMatchObject({
    status: expect.stringContaining("DESTROY"),
  });

  await service.signOut(ofTeamA);
  // Team B is still signed in but can't see the session, so it counts as gone.
  expect(await service.getSession(sessionId)).toBeNull();
  await expect(service.openTunnel({ sessionId })).rejects.toThrow(
    "gone, or belongs to a team that isn't signed in",
  );
});

test("a session belongs to the team that began to start it", async () => {
  const { service, requests, configId, plan } = await startSignedIn();
  // The failed look at the session keeps the first start busy, which leaves time to switch teams
  // in the middle of it.
  await plan({ method: "GET", path: "/v2/agents/sessions/*", status: 500 });
  const first = service.createSession(configId, "one");
  const isAskedFor = (line: string) => line.startsWith("GET /v2/agents/sessions/");
  // A request for a single session needs its id, so by then team A has started it.
  await vi.waitFor(() => expect(requests.some(isAskedFor)).toBe(true));
  await service.savePat(TEAM_B);
  // The second call has the same name and config and joins the start under way, although team B is
  // active now.
  const [{ session_id: sessionId }] = await Promise.all([
    service.createSession(configId, "one"),
    first,
  ]);
  const { host } = await service.openTunnel({ sessionId });
  expect(await (await fetch(host)).text()).toBe("hello");
});

test("starts no second session when it loses sight of the first", async () => {
  const { service, way, configId } = await startSignedIn();
  const START = "POST /v2/agents/sessions";
  // The provider starts the session but the bridge never hears of it, so it has to look for the
  // session by itself instead of starting another.
  way.findFault = (request) => (request === START ? "answer lost" : undefined);
  const [first, joined] = await Promise.all([
    service.createSession(configId, "first"),
    service.createSession(configId, "first"),
  ]);
  expect(first).toMatchObject({ name: "first", status: "SESSION_STATUS_READY" });
  expect(joined).toEqual(first);

  let isAway = false;
  // The first start goes through and loses its answer. From then on isAway is true and every
  // request is lost, so the bridge can't look for the session either and has to give up.
  way.findFault = (request) => {
    if (isAway) return "request lost";
    isAway = request === START;
    return isAway ? "answer lost" : undefined;
  };
  await expect(service.createSession(configId, "second")).rejects.toThrow("Could not reach");
  // Lost once more, while it waits for the session that it has found.
  way.findFault = (request) => {
    // Listing gets through, so the session is found. The first other request is lost, and after it
    // the faults are over.
    if (request.endsWith("/sessions")) return undefined;
    way.findFault = () => undefined;
    return "request lost";
  };
  expect(await service.createSession(configId, "second")).toMatchObject({ name: "second" });
  // Four calls with two names have left two sessions.
  expect((await service.listSessions()).sessions.length).toBe(2);
});

test("lists agents with their kind, and reads anew only what it could not read", async () => {
  const { service, requests, plan } = await start();
  await service.savePat(TEAM_A);
  const kinds = async () => (await service.listAgentConfigs()).configs.map(({ agent }) => agent);
  // One config can't be read, which must cost only its kind and not the whole list.
  await plan({ method: "GET", path: "/v2/agents/configs/*", status: 500 });
  expect(await kinds()).toEqual([null]);

  await expect(service.createVelquinAgent({ name: " " })).rejects.toMatchObject({ status: 400 });
  await service.createVelquinAgent({ name: "mine", size: "s-2" });
  requests.length = 0;
  expect(await kinds()).toEqual(["velquin", "velquin"]);
  // One request for the list and one for the config that failed before. The kind of the agent just
  // created is known without asking.
  expect(requests.length).toBe(2);
  expect(await kinds()).toEqual(["velquin", "velquin"]);
  // Only the list is asked for again, as both kinds are now remembered.
  expect(requests.length).toBe(3);
});
