import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { onTestFinished } from "vitest";
import { startServer } from "../../platform/agent-server/src/start-server.ts";
import type { Backend } from "./backend-registry/backend.ts";

/** An agent server on a free port, ready to be registered, that ends with the test. */
export async function openTestAgentServer({ apiKey = "the session key" } = {}) {
  const home = await mkdtemp(join(tmpdir(), "agent-server-"));
  const server = await startServer({
    host: "127.0.0.1",
    port: 0,
    environment: {
      HOME: home,
      VQ_SECRET_KEY: "secret",
      VQ_SESSION_API_KEYS_0: apiKey,
      VQ_STAND_IN_CONTROL: "1",
    },
    log: { info() {}, warn() {}, error: console.error },
  });
  onTestFinished(async () => {
    await server.close();
    await rm(home, { recursive: true, force: true, maxRetries: 5 });
  });

  const backend: Backend = {
    id: "test",
    name: "Test",
    host: server.address,
    apiKey,
    kind: "local",
  };
  const control = (path: string, method: string, body?: unknown) =>
    fetch(`${server.address}/api/stand-in/${path}`, {
      method,
      headers: { "X-Session-API-Key": apiKey },
      body: JSON.stringify(body),
    });
  return {
    backend,
    /** Lays fields over what `/server_info` answers; null takes one away. */
    setInfo: (info: Record<string, unknown>) => control("state", "PUT", { server_info: info }),
    /** Puts it into a state that only happens with others, such as a subscription. */
    play: (state: Record<string, unknown>) => control("state", "PUT", state),
    /** Answers a route in another way, or late. */
    setFaults: (...faults: Record<string, unknown>[]) => control("faults", "PUT", { faults }),
    /** The requests that have come in. */
    getRequests: async (): Promise<{ method: string; path: string }[]> => {
      const { requests } = await (await control("requests", "GET")).json();
      return requests;
    },
  };
}
