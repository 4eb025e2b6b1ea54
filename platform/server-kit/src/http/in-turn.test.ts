/*
 * Sends a thousand requests at once on one connection and a single one on another, and notes the
 * order in which `inTurn` lets them through.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import { type AddressInfo, connect } from "node:net";
import { expect, onTestFinished, test } from "vitest";
import { inTurn } from "./in-turn.ts";

test("who sends many requests at once lets others in between", async () => {
  const asked: string[] = [];
  const answer = inTurn(async ({ url = "" }, response) => {
    asked.push(url);
    response.end("ok");
  });
  const server = createServer((request, response) => void answer(request, response));
  server.listen(0, "127.0.0.1");
  onTestFinished(() => void server.close());
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  const ask = (path: string, times: number) => {
    const connection = connect(port, "127.0.0.1");
    onTestFinished(() => void connection.destroy());
    // All requests go out in one write, without waiting for answers. `resume` throws the answers
    // away, so that they don't pile up unread.
    connection.resume().write(`GET ${path} HTTP/1.1\r\nHost: localhost\r\n\r\n`.repeat(times));
  };

  ask("/many", 1000);
  ask("/one", 1);
  await expect.poll(() => asked.length).toBe(1001);
  // Were the thousand answered in one go, "/one" would come last, at index 1000.
  expect(asked.indexOf("/one")).toBeLessThan(500);
});
