import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { text } from "node:stream/consumers";
import { setTimeout as sleep } from "node:timers/promises";
import { afterEach, beforeEach, expect, test } from "vitest";
import { openTestWorkspace } from "./open-test-workspace.ts";

let workspace: Awaited<ReturnType<typeof openTestWorkspace>>;
let cloud: Server;
let host: string;
let answer: (request: IncomingMessage, response: ServerResponse) => unknown;

const send = (request: Record<string, unknown>, headers = {}) =>
  workspace.call("POST", "/api/cloud-proxy", { json: { host, ...request }, headers });

beforeEach(async () => {
  workspace = await openTestWorkspace();
  cloud = createServer((request, response) => void answer(request, response));
  await new Promise<void>((resolve) => cloud.listen(0, "127.0.0.1", resolve));
  host = `http://127.0.0.1:${(cloud.address() as AddressInfo).port}`;
});
afterEach(async () => {
  cloud.closeAllConnections();
  cloud.close();
  await workspace.close();
});

test("passes the request on, and the answer back as it is", async () => {
  answer = async (request, response) => {
    const { method, url, headers } = request;
    const { authorization, cookie } = headers;
    response.writeHead(403, {
      "Content-Type": "application/problem+json",
      "Content-Disposition": 'attachment; filename="a.zip"',
      "Set-Cookie": "cloud=1",
    });
    response.end(JSON.stringify({ method, url, authorization, cookie, body: await text(request) }));
  };
  const received = await send(
    {
      method: "PATCH",
      path: "/api/v1/settings?limit=1",
      headers: { Authorization: "Bearer key", Cookie: "smuggled=1", "Content-Length": "3" },
      body: { language: "de" },
    },
    { host: "127.0.0.1:18000", cookie: "cloud=1" },
  );
  expect(received.status).toBe(403);
  expect(received.headers).toEqual({
    "Content-Type": "application/problem+json",
    "Content-Disposition": 'attachment; filename="a.zip"',
  });
  expect(JSON.parse(received.text)).toEqual({
    method: "PATCH",
    url: "/api/v1/settings?limit=1",
    authorization: "Bearer key",
    body: '{"language":"de"}',
  });
});

test.each([
  ["127.0.0.1:8000", "vq_workspace_session=own; vq_cloud_session=cloud", "vq_cloud_session=cloud"],
  ["127.0.0.1:8000", "vq_workspace_session=own", "none"],
  ["localhost:8000", "vq_cloud_session=cloud", "none"],
])("for a page on %s with the cookies %s the cloud sees %s", async (page, cookie, seen) => {
  answer = (request, response) => response.end(request.headers.cookie ?? "none");
  const headers = { host: "127.0.0.1:18000", "x-forwarded-host": page, cookie };
  expect((await send({ path: "/" }, headers)).text).toBe(seen);
});

test("follows no redirect, and gives up in time", async () => {
  answer = (_, response) => response.writeHead(302, { Location: "http://elsewhere.example" }).end();
  expect(await send({ path: "/" })).toMatchObject({ status: 302, headers: {} });

  answer = (_, response) => sleep(2000).then(() => response.end());
  expect(await send({ path: "/", timeout_seconds: 0.1 })).toMatchObject({
    status: 504,
    json: { detail: "Request timeout after 0.1 s" },
  });
  cloud.closeAllConnections();
  await new Promise((resolve) => cloud.close(resolve));
  expect((await send({ path: "/" })).status).toBe(502);
});

test.each([
  { host: "file:///etc" },
  { host: "ftp://127.0.0.1" },
  { path: "//elsewhere.example/" },
  { path: "/\\elsewhere.example/" },
  { path: "@elsewhere.example/" },
])("refuses %o", async (request) => {
  answer = () => expect.unreachable();
  expect((await send(request)).status).toBe(400);
});
