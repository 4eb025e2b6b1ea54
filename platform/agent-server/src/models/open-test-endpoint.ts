/*
 * Runs a local HTTP server that plays a chat-completions endpoint for tests. Each request is read
 * in full, recorded in `requests` and answered by the next of the prepared replies, which the
 * helpers below build as streams, tool calls or errors. The caller gets a matching ModelAccess and
 * has to close the server itself.
 */
import { once } from "node:events";
import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { json } from "node:stream/consumers";
import { promisify } from "node:util";
import { z } from "zod";
import type { ModelAccess } from "./model-access.ts";

const Request = z.looseObject({
  model: z.string(),
  messages: z.array(z.looseObject({ role: z.string() })),
});

export type TestReply = (response: ServerResponse) => void;

/** An endpoint of the chat-completions form that gives the replies in turn. */
export async function openTestEndpoint(...replies: TestReply[]) {
  const requests: z.infer<typeof Request>[] = [];
  const server = createServer((request, response) => {
    void json(request).then((body) => {
      requests.push(Request.parse(body));
      // Give one reply for each expected request: past the last one, a request is recorded but
      // stays unanswered.
      replies.shift()?.(response);
    });
  });
  server.listen(0, "127.0.0.1");
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  const access: ModelAccess = {
    model: "openai/test-model",
    baseUrl: `http://127.0.0.1:${port}/v1/`,
    apiKey: "sk-secret",
    temperature: null,
    topP: null,
    stream: true,
  };
  return {
    access,
    requests,
    connections: () => promisify(server.getConnections.bind(server))(),
    close: async () => {
      // Closing the server alone would wait for connections that a test has left open.
      server.closeAllConnections();
      server.close();
      await once(server, "close");
    },
  };
}

/** Streams one chunk for each delta. Without an end the connection breaks off. */
export function streamed(
  deltas: Record<string, unknown>[],
  ends = true,
  finish_reason = "stop",
): TestReply {
  return (response) => {
    response.writeHead(200, { "Content-Type": "text/event-stream" });
    const write = (chunk: unknown) => response.write(`data: ${JSON.stringify(chunk)}\n\n`);
    for (const delta of deltas) write({ choices: [{ delta }] });
    if (!ends) {
      // The pause lets the chunks go out before the connection is cut.
      setTimeout(() => response.destroy(), 20);
      return;
    }
    write({ choices: [{ delta: {}, finish_reason }] });
    write({ choices: [], usage: { prompt_tokens: 100, completion_tokens: 10, cost: 0.01 } });
    response.end("data: [DONE]\n\n");
  };
}

export function refused(status: number, message: string): TestReply {
  return (response) => {
    response.writeHead(status, { "Content-Type": "application/json" });
    response.end(JSON.stringify({ error: { message } }));
  };
}

/**
 * A delta for `streamed`. The arguments are JSON inside a string, as this form wants them.
 */
export function toolCall(name: string, input: unknown): Record<string, unknown> {
  const call = { name, arguments: JSON.stringify(input) };
  return { tool_calls: [{ index: 0, id: "call_0", function: call }] };
}
