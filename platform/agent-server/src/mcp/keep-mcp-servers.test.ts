/*
 * Runs the MCP client code against a small HTTP server that behaves oddly on purpose. The server
 * offers one usable and one far too deeply nested tool, and answers a call only after its own
 * hundred pings have been answered. It counts those answers, which lets the test see how many were
 * sent at the same time.
 */
import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { json } from "node:stream/consumers";
import { setTimeout as sleep } from "node:timers/promises";
import { expect, onTestFinished, test } from "vitest";
import { openSecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";
import { keepMcpServers } from "./keep-mcp-servers.ts";

type Message = { id?: number; method?: string; params?: { protocolVersion?: string } };

const QUESTIONS = 100;
/**
 * Each repeat opens two objects, so 10,000 of them stand around the innermost empty one.
 */
const nested = `{"type":"object","properties":{"a":`.repeat(5000) + "{}" + "}}".repeat(5000);
const tools = `[{"name":"ask","inputSchema":{"type":"object"}},{"name":"deep","inputSchema":${nested}}]`;

/** A server with a tool that nothing can follow to its end, and one that asks back, over and over. */
async function openOddServer() {
  // `open` is how many answers are being handled now, `most` the highest that this has been,
  // `count` how many are done.
  const answers = { open: 0, most: 0, count: 0 };
  const serve = async (request: IncomingMessage, response: ServerResponse) => {
    // Tells a client that asks for a separate event stream by GET that there is none.
    if (request.method !== "POST") {
      response.writeHead(405).end();
      return;
    }
    const { id, method, params } = (await json(request)) as Message;
    const reply = (result: string) => `{"jsonrpc":"2.0","id":${id},"result":${result}}`;
    if (method === "tools/call") {
      response.writeHead(200, { "Content-Type": "text/event-stream" });
      for (let question = 0; question < QUESTIONS; question += 1) {
        response.write(`data: {"jsonrpc":"2.0","id":"${question}","method":"ping"}\n\n`);
      }
      // The call stays open until the last ping is answered; a client that leaves one out would
      // hang here until the test times out.
      while (answers.count < QUESTIONS) await sleep(5);
      response.end(`data: ${reply('{"content":[]}')}\n\n`);
    } else if (method === "initialize" || method === "tools/list") {
      const greeting = `{"protocolVersion":"${params?.protocolVersion}","capabilities":{"tools":{}},"serverInfo":{"name":"odd","version":"1"}}`;
      response.writeHead(200, { "Content-Type": "application/json" });
      response.end(reply(method === "initialize" ? greeting : `{"tools":${tools}}`));
    } else {
      // An answer to a ping has no method, unlike a notification, which gets its 202 without being
      // counted.
      const isAnswer = method === undefined;
      if (isAnswer) answers.most = Math.max(answers.most, (answers.open += 1));
      // Keeps each answer open for a moment, or overlapping ones would hardly show in `most`.
      await sleep(5);
      if (isAnswer) [answers.open, answers.count] = [answers.open - 1, answers.count + 1];
      response.writeHead(202).end();
    }
  };
  const server = createServer((request, response) => void serve(request, response));
  await once(server.listen(0, "127.0.0.1"), "listening");
  // Closing alone would wait for connections that are still open.
  onTestFinished(() => server.close().closeAllConnections());
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`, answers };
}

test("an odd tool is left out, and questions take only a few connections", async () => {
  const { url, answers } = await openOddServer();
  const options = { home: "/", mask: () => openSecretMask([]) };
  const servers = keepMcpServers(() => ({ odd: { url } }), options);
  onTestFinished(() => servers.close());
  const { offers, news } = await servers.look(new Set());
  expect(offers.map(({ name }) => name)).toEqual(["ask"]);
  // The deep tool is left out of the offers but still counted, hence 2 tools and 1 usable.
  expect(news).toEqual([expect.stringMatching(/"odd" offers 2 tools. Only 1 can be used/)]);
  await offers[0]?.call("ask", {}, new AbortController().signal);
  expect(answers.count).toBe(QUESTIONS);
  // All the pings arrive together, so unlimited answering would come far above this.
  expect(answers.most).toBeLessThan(10);
});
