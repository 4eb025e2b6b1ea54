import type { ServerResponse } from "node:http";
import { onTestFinished } from "vitest";
import * as recording from "../../platform/agent-server-client/src/testing/recording-server.ts";
import type { Backend } from "./backend-registry/backend.ts";

type ReceivedRequest = recording.ReceivedRequest;

/** What gets lost on the way. */
export type Loss = "request" | "answer";

async function forward(
  host: string,
  request: ReceivedRequest,
  response: ServerResponse,
  loss: Loss | void,
) {
  if (loss === "request") return void response.destroy();
  const [method, path] = request.line.split(" ");
  const headers = new Headers(request.headers as Record<string, string>);
  // These belong to the connection with the page.
  for (const name of ["Host", "Connection", "Content-Length"]) headers.delete(name);
  const body = request.body || undefined;
  const answer = await fetch(host + path, { method, headers, body });
  if (loss === "answer") return void response.destroy();
  const type = answer.headers.get("Content-Type") ?? "";
  response.writeHead(answer.status, { "Content-Type": type }).end(await answer.text());
}

/**
 * Stands in front of a test's server and passes everything on. The test sees whole requests, secrets
 * included, and can act between any two of them: `onRequest` runs while the page waits, and can lose the
 * request or its answer.
 */
export async function openTestRelay(
  backend: Backend,
  onRequest: (request: ReceivedRequest, index: number) => Loss | void = () => {},
) {
  const relay = await recording.startRecordingServer();
  onTestFinished(relay.close);
  relay.answer = (request, response) => {
    const loss = onRequest(request, relay.received.length - 1);
    forward(backend.host, request, response, loss).catch(() => response.destroy());
  };
  return { backend: { ...backend, host: relay.host }, received: relay.received };
}
