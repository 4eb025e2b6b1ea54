/*
 * Runs the client for an app's backend views against a small HTTP server on a local port. Apart
 * from requests for its info, the server notes the method of each request in `calls`, from which
 * the tests read when sessions are opened and ended. Uptimes and session addresses are handed in
 * by each test, so that a restart or a foreign address can be played.
 */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { once } from "node:events";
import { expect, onTestFinished, test, vi } from "vitest";
import { createAppBackendViewClient } from "./app-backend-view-client.ts";

const VIEWS = "http://views.example:9000";

/** An agent server that shows the backends of apps, each at the address that comes next. */
async function openAgentServer(addresses: string[], info: object = {}) {
  const calls: string[] = [];
  const server = createServer((request, response) => {
    const { method = "", url } = request;
    if (url === "/server_info") {
      const capabilities = ["tavrel_app_backend_bridge_v1"];
      response.setHeader("Content-Type", "application/json");
      // `info` is spread last to replace the defaults, and anew for each request, so a getter in
      // it can give another value every time.
      response.end(JSON.stringify({ capabilities, app_backend_ingress_url: VIEWS, ...info }));
      return;
    }
    calls.push(method);
    if (method === "DELETE") return void response.writeHead(204).end();
    response.setHeader("Content-Type", "application/json");
    const session = { ingress_url: addresses.shift(), expires_at: "", iframe_sandbox: "" };
    // The delay keeps a POST under way for a while, so that calls which didn't wait for their turn
    // would overlap.
    setTimeout(() => response.end(JSON.stringify(session)), 20);
  });
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  const host = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return { calls, client: await createAppBackendViewClient("guests", { host }) };
}

const { signal } = new AbortController();

test("the sessions of an app end with the last view that needs them", async () => {
  const { client, calls } = await openAgentServer([`${VIEWS}/a`, `${VIEWS}/b`, `${VIEWS}/c`]);
  // Two sessions are open after this. The next step gives one back and opens one, which leaves
  // two, so the first revocation after it sends nothing and the second sends the DELETE. The last
  // finds none open.
  await Promise.all([client?.createSession(signal), client?.createSession(signal)]);
  // A view is loaded anew while its old session ends.
  await Promise.all([client?.revokeSession(), client?.createSession(signal)]);
  await client?.revokeSession();
  expect(calls).toEqual(["POST", "POST", "POST"]);
  await client?.revokeSession();
  expect(calls).toEqual(["POST", "POST", "POST", "DELETE"]);
  await client?.revokeSession();
  expect(calls).toHaveLength(4);
});

test("whatever is open ends with the app, also while a view is closing", async () => {
  const { client, calls } = await openAgentServer([`${VIEWS}/a`, `${VIEWS}/b`]);
  await client?.createSession(signal);
  await client?.createSession(signal);
  const closing = client?.revokeSession();
  // The revocation is still queued here, so two sessions count as open and `dispose` queues its
  // own ending behind it. The first lowers the count to one, the second sends the only DELETE.
  client?.dispose();
  await closing;
  await vi.waitFor(() => expect(calls).toEqual(["POST", "POST", "DELETE"]));
  await expect(client?.createSession(signal)).rejects.toThrow("disposed");
});

test("a server that has been started anew is noticed once", async () => {
  // Creating the client takes 40. Only the step from 46 to 1 falls; 1 then becomes the new
  // measure, so 4 and 7 are no restarts.
  const uptimes = [40, 43, 46, 1, 4, 7];
  const info = {
    get uptime() {
      return uptimes.shift();
    },
  };
  const { client } = await openAgentServer([], info);
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const onRestart = vi.fn<() => void>();
  const endWatch = client?.watchRestarts(onRestart);
  while (uptimes.length > 0) {
    const { length } = uptimes;
    await vi.advanceTimersByTimeAsync(3000);
    // Only timers are faked. The request goes over a real socket, so each turn waits until the
    // server has read an uptime.
    await vi.waitFor(() => expect(uptimes.length).toBeLessThan(length));
  }
  endWatch?.();
  expect(onRestart).toHaveBeenCalledOnce();
});

test("a view elsewhere is neither shown nor left open", async () => {
  const { client, calls } = await openAgentServer(["http://elsewhere.example/"]);
  await expect(client?.createSession(signal)).rejects.toThrow("URL is invalid");
  // The session is counted before its address is checked, so the refusal can give it back.
  expect(calls).toEqual(["POST", "DELETE"]);
});

test.each([{ capabilities: [] }, { app_backend_ingress_url: "javascript:alert(1)" }])(
  "a server that shows no backends: %j",
  async (info) => {
    expect((await openAgentServer([], info)).client).toBeNull();
  },
);
