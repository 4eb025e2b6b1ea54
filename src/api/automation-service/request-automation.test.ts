/*
 * Checks the time limits of local calls against a real server that holds its responses back until
 * the test ends them.
 */
import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, onTestFinished, test, vi } from "vitest";
import { requestAutomation } from "./request-automation.ts";

test("a local backend may take its time, unless the call has a limit", async () => {
  const waiting: ServerResponse[] = [];
  const server = createServer((_request, response) => void waiting.push(response));
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  // Only timeouts are faked, since the requests themselves travel over real sockets.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => {
    vi.useRealTimers();
    server.closeAllConnections();
    server.close();
  });
  const host = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const backend = { id: "a", name: "a", host, apiKey: "", kind: "local" } as const;
  const ask = (timeoutSeconds?: number) =>
    requestAutomation({ backend, orgId: null }, { method: "GET", path: "/slow", timeoutSeconds });

  const limited = ask(5);
  const patient = ask();
  // Both requests must have arrived before the clock jumps, so that their timers are already
  // running. The 200 seconds exceed the limit of 5, but not the some 25 days of the other call.
  await vi.waitUntil(() => waiting.length === 2);
  vi.advanceTimersByTime(200_000);
  await expect(limited).rejects.toThrow("Request timeout");
  for (const response of waiting) response.end("done");
  expect(await patient).toBe("done");
});
