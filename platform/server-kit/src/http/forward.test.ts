/*
 * Forwards a request to a server that sends the beginning of an answer and never ends it. The time
 * runs out after half a second, while the body is still open and unread.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { Readable } from "node:stream";
import { expect, onTestFinished, test } from "vitest";
import { forward, ProxyRequest } from "./forward.ts";

test("an answer that stalls after nobody reads it any more does no harm", async () => {
  const server = createServer((_, response) => void response.write("the beginning"));
  await once(server.listen(0, "127.0.0.1"), "listening");
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  const host = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const wanted = ProxyRequest.parse({ host, timeout_seconds: 0.5 });
  const answer = await forward(wanted, { headers: {}, signal: new AbortController().signal });
  const body = "body" in answer ? answer.body : null;
  if (!(body instanceof Readable)) throw new Error("There is nothing to read.");
  // Not with `once` of node:events: that rejects on an error, and its own listener would hide that
  // `forward` had set none.
  await new Promise((resolve) => body.once("close", resolve));
  expect(body.errored).toMatchObject({ name: "TimeoutError" });
});
