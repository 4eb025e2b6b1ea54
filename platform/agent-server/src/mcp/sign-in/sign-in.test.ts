/*
 * Plays through a sign-in to an MCP server from the user's side: the agent server starts it, a
 * fetch of the authorization page with an answer makes the user's choice, and the job is polled
 * until it has ended. Two tests do this with the rehearsal library, which runs as a program of its
 * own; the last puts up a service that describes itself falsely or without end. The state that a
 * sign-in yields goes into the settings of the server and is what later calls rest on. Libraries
 * and services started here are closed through onTestFinished.
 */
import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { MCPClient, SettingsClient } from "@velquin/agent-server-client";
import { expect, onTestFinished, test } from "vitest";
import { eventually, openTestServer } from "../../open-test-server.ts";
import { startRehearsalServer } from "../start-rehearsal-server.ts";

const auth = { strategy: "oauth2" } as const;
const NOT_SIGNED_IN = "You are not signed in.";
const findBook = 'call: find_book {"title": "Emma"}';

async function open() {
  const server = await openTestServer();
  const mcp = new MCPClient({ host: server.host, apiKey: "the key" });
  return {
    server,
    mcp,
    signIn: (url: string, { timeout = 60, state = {} } = {}) =>
      mcp.startOAuth({
        server: { type: "http", url, auth: { ...auth, state } },
        timeout,
        callback_base_url: `${server.host}/`,
      }),
    // A status of "running" makes the expectation throw, so eventually has to ask again, and
    // callers get a final status only.
    endOf: (job = "") =>
      eventually(async () => {
        const status = await mcp.getOAuthStatus(job);
        expect(status.status).not.toBe("running");
        return status;
      }),
  };
}

async function openLibrary(...options: string[]) {
  const library = await startRehearsalServer(options);
  onTestFinished(library.close);
  return library;
}

/** What the user reads after his choice on the page of the service. */
const choose = async (page = "", answer = "allow") =>
  (await fetch(`${page}&answer=${answer}`)).text();

test("a sign-in is renewed once for all conversations, and they are told when it has ended", async () => {
  const { server, mcp, signIn, endOf } = await open();
  // One second is less than the 1.1 seconds that the conversations sleep between calls, so the
  // token has run out before their second and third call.
  const options = ["--sign-in", "--token-seconds", "1"];
  const library = await openLibrary(...options);
  const { job_id, authorization_url } = await signIn(library.url);
  expect(await choose(authorization_url)).toContain("You are signed in.");
  const { oauth_state: state, ...signedIn } = await endOf(job_id);
  expect(signedIn).toMatchObject({
    status: "succeeded",
    tools: expect.arrayContaining(["find_book"]),
  });
  // The state leaves the server and lands in settings, so it must not show the tokens as plain
  // text.
  expect(JSON.stringify(state)).not.toMatch(/access-|refresh-/);
  const settings = new SettingsClient({ host: server.host, apiKey: "the key" });
  const entry = { transport: "http", url: library.url, auth: { ...auth, state } } as const;
  await settings.createMcpServer("library", entry);

  // The service takes a refresh token only once, and ends the sign-in when one comes again.
  const conversations = await Promise.all(
    ["one", "other"].map(async () => {
      const { id } = await server.start({ autotitle: false });
      const { durable } = await server.watch(id);
      const wait = "run: sleep 1.1";
      await server.say(id, [findBook, wait, findBook, wait, findBook].join("\n"));
      const results = (count: number) =>
        eventually(() => {
          const events = durable().map(({ event }) => event);
          // Only calls to the library count: the terminal's observations come from the sleeps and
          // are left out, while a failed call counts by its error.
          const found = events.flatMap((event) => {
            if (event.kind === "AgentErrorEvent") return event.error;
            if (event.kind !== "ObservationEvent" || event.tool_name === "terminal") return [];
            return JSON.stringify(event.observation.content);
          });
          expect(found).toHaveLength(count);
          return found;
        });
      return { id, results };
    }),
  );
  const onShelf = expect.stringContaining("stands on shelf 4");
  for (const { results } of conversations) {
    expect(await results(3)).toEqual([onShelf, onShelf, onShelf]);
  }

  // The port has to be free before the next program starts on it. With the same port, the address
  // in the saved settings still leads to the library.
  await library.close();
  // It has forgotten everybody.
  const { close } = await startRehearsalServer(options, { port: new URL(library.url).port });
  onTestFinished(close);
  // The default is evaluated only if there is no first conversation, and fails the test then.
  const [{ id, results } = expect.fail()] = conversations;
  // Three results are there from before and two more follow, so index 4 below is the last of five.
  await server.say(id, findBook);
  // The call fails, and nothing else can be called there.
  expect((await results(5))[4]).toMatch(/"library" can't be used\..* has to sign in to it again\./);

  // That holds for each copy of the server's settings.
  const again = await signIn(library.url, { state });
  await choose(again.authorization_url);
  await endOf(again.job_id);
  // The copy carries the state of the first sign-in, not the one that the new job returned. It
  // works again because the new sign-in was started with that state.
  const copy = { type: "http", url: library.url, auth: { ...auth, state } } as const;
  expect(await mcp.testServer({ server: copy })).toMatchObject({ ok: true });
}, 40_000);

test("whoever isn't let in, or never comes back, isn't signed in", async () => {
  const { server, mcp, signIn, endOf } = await open();
  const library = await openLibrary("--sign-in");
  const callback = `${server.host}/api/mcp/oauth/callback`;
  // The state is one that no sign-in gave out, and its markup would show up in the page if the
  // page repeated it.
  const stranger = await (await fetch(`${callback}?state=<b>guessed</b>&code=1`)).text();
  expect(stranger).toContain(NOT_SIGNED_IN);
  expect(stranger).not.toContain("guessed");

  const refused = await signIn(library.url);
  expect(await choose(refused.authorization_url, "refuse")).toContain(NOT_SIGNED_IN);
  expect(await endOf(refused.job_id)).toMatchObject({
    status: "failed",
    error_kind: "authorization",
  });
  // Nobody chooses within the 0.2 seconds. The job's end is awaited first, so that the choice
  // below surely comes too late.
  const late = await signIn(library.url, { timeout: 0.2 });
  expect(await endOf(late.job_id)).toMatchObject({ status: "failed", error_kind: "timeout" });
  expect(await choose(late.authorization_url)).toContain(NOT_SIGNED_IN);
  expect(await mcp.testServer({ server: { type: "http", url: library.url, auth } })).toEqual({
    ok: false,
    error: "The user has to sign in to it first.",
    error_kind: "authorization",
  });
});

// OWN and ALIAS hold the place of the agent server's address, which is known only once the test
// runs; serve fills it in. The null asks for the flood instead of a changed field.
test.each([
  ["a script as its page", /javascript:/, { authorization_endpoint: "javascript:1" }],
  ["a file as its page", /leads to "file:"/, { authorization_endpoint: "file:///etc/passwd" }],
  ["this server as its page", /back to this machine/, { authorization_endpoint: "OWN/settings" }],
  ["this server to register at", /back to this machine/, { registration_endpoint: "OWN/api" }],
  ["this one by another name", /back to this machine/, { authorization_endpoint: "ALIAS/api" }],
  ["the name of another service", /issuer/i, { issuer: "https://other.example" }],
  ["an endless description", /without end/, null],
])("a service that gives %s gets nowhere", async (_, error, lie) => {
  const { server, signIn } = await open();
  const serve = ({ url = "" }: IncomingMessage, response: ServerResponse) => {
    // "/.well-known/oauth-authorization-server" becomes "oauth-authorization-server", while
    // "/register" stays as it is and is looked up with its slash.
    const path = url.replace(/^\/\.well-known\//, "");
    // `here` is assigned further down, after listening has begun, which is early enough because
    // serve runs only on a request. The lie is spread last so that it replaces the honest field.
    const about = {
      issuer: here,
      authorization_endpoint: `${here}/authorize`,
      token_endpoint: `${here}/token`,
      registration_endpoint: `${here}/register`,
      response_types_supported: ["code"],
      ...lie,
    };
    const answers: Record<string, unknown> = {
      "oauth-protected-resource": { resource: here, authorization_servers: [here] },
      "oauth-authorization-server": about,
      "/register": { client_id: "1", redirect_uris: [] },
    };
    if (path === "oauth-authorization-server" && !lie) {
      // Each write starts the next from its callback, so pieces don't pile up in memory, and an
      // error, such as a reader that has hung up, ends the chain.
      const flood = () => void response.write(" ".repeat(100_000), (broken) => broken || flood());
      return flood();
    }
    // The address that the sign-in is started with isn't among the answers, so it gets a 401,
    // which tells a client to authorize.
    response.writeHead(answers[path] ? 200 : 401, { "Content-Type": "application/json" });
    // This is the same IPv4 address in its IPv6 form, which differs as text but leads to the same
    // machine.
    const alias = server.host.replace("127.0.0.1", "[::ffff:127.0.0.1]");
    const answer = JSON.stringify(answers[path] ?? {});
    response.end(answer.replace("OWN", server.host).replace("ALIAS", alias));
  };
  const service = createServer(serve);
  // close() alone would wait for connections that are still open, such as that of the flood.
  onTestFinished(() => service.close().closeAllConnections());
  await once(service.listen(0, "127.0.0.1"), "listening");
  const here = `http://127.0.0.1:${(service.address() as AddressInfo).port}`;
  // The start itself reports the failure, so there is no job to poll.
  expect(await signIn(`${here}/`)).toEqual({
    ok: false,
    error: expect.stringMatching(error),
    error_kind: "unknown",
  });
});
