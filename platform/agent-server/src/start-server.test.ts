/*
 * Checks whom the server answers: by session key, by the page's origin and, where there is no key,
 * by the host that a request names. Each test opens its own server. The first also pins down the
 * answers to unknown conversations, broken JSON and bodies that are too large.
 */
import { get } from "node:http";
import { expect, test } from "vitest";
import { openTestServer } from "./open-test-server.ts";

const LOCAL_PAGE = "http://localhost:3001";
const FOREIGN_PAGE = "https://elsewhere.example";
/**
 * Well formed, but no conversation has this id.
 */
const UNKNOWN = "/api/conversations/00000000-0000-4000-8000-000000000000";

test("answers only who may ask, and says what was wrong", async () => {
  const { ask } = await openTestServer();
  const json = async (...request: Parameters<typeof ask>) => {
    const answer = await ask(...request);
    return [answer.status, await answer.json()];
  };
  const withKey = (key: string) => ({ headers: { "X-Session-API-Key": key } });

  expect((await ask("GET", "/server_info", withKey(""))).status).toBe(200);
  // Refused alike: an empty key, one with a letter in another case and one that goes on for
  // longer. The check may neither ignore case nor be content with a matching start.
  for (const key of ["", "the keY", "the key and more"]) {
    const refusal = [401, { detail: "Invalid session API key" }];
    expect(await json("GET", "/api/conversations", withKey(key))).toEqual(refusal);
  }
  // The conversation itself is answered with null, what lies below it with a reason.
  expect(await json("GET", UNKNOWN)).toEqual([404, null]);
  expect(await json("GET", `${UNKNOWN}/events/count`)).toEqual([
    404,
    { detail: "Conversation not found" },
  ]);
  expect(await json("POST", "/api/conversations", { body: "{" })).toEqual([
    400,
    { detail: "The body is not valid JSON." },
  ]);
  const large = "x".repeat(33_000_000);
  expect((await ask("POST", "/api/conversations", { body: large })).status).toBe(413);
});

test("lets in pages of this machine, and no others", async () => {
  const { ask } = await openTestServer();
  const from = (origin: string, headers = {}) => ({ headers: { Origin: origin, ...headers } });
  const preflight = { "Access-Control-Request-Headers": "x-session-api-key" };

  const allowed = await ask("OPTIONS", "/api/conversations", from(LOCAL_PAGE, preflight));
  expect(allowed.status).toBe(204);
  expect(allowed.headers.get("access-control-allow-origin")).toBe(LOCAL_PAGE);
  expect(allowed.headers.get("access-control-allow-headers")).toBe("x-session-api-key");

  // The missing header is what makes a browser hold the request back; the status of the preflight
  // isn't tested.
  const foreign = await ask("OPTIONS", "/api/conversations", from(FOREIGN_PAGE, preflight));
  expect(foreign.headers.get("access-control-allow-origin")).toBeNull();
  // Without a preflight the server itself must refuse.
  expect((await ask("GET", "/api/conversations", from(FOREIGN_PAGE))).status).toBe(403);

  // The page of a proxy in front, which tells the address that the browser knows.
  const behindProxy = from("http://desk.local:8000", { "X-Forwarded-Host": "desk.local:8000" });
  // Passes because the forwarded host equals the host and port of the origin.
  expect((await ask("GET", "/api/conversations", behindProxy)).status).toBe(200);
});

test("a server without a key answers only to names of this machine", async () => {
  const { host } = await openTestServer({ hasKey: false });
  // Unlike fetch, this one lets a request name another host.
  const statusFor = (name: string) =>
    new Promise((resolve) => {
      get(`${host}/api/conversations`, { headers: { Host: name } }, (answer) => {
        // `resume` discards the body, which would otherwise hold the connection.
        resolve(answer.resume().statusCode);
      });
    });
  // With and without a port, IPv6 in brackets, and a subdomain of localhost with a capital letter.
  for (const name of ["localhost:8000", "127.0.0.1", "[::1]:8000", "App.localhost"]) {
    // The name stands on both sides so that a failure tells which one it was.
    expect([name, await statusFor(name)]).toEqual([name, 200]);
  }
  // The second merely begins with localhost, and the last is a private network's address, which
  // doesn't count as this machine either.
  for (const name of ["elsewhere.example:8000", "localhost.elsewhere.example", "10.0.0.5"]) {
    expect([name, await statusFor(name)]).toEqual([name, 403]);
  }
});
