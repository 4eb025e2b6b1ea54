import type { Backend } from "./backend-registry/backend.ts";
import { openTestServer } from "./test-servers/open-test-server.ts";

/** An agent server on a free port, ready to be registered, that ends with the test. */
export async function openTestAgentServer({ apiKey = "the session key" } = {}) {
  const { address } = await openTestServer("agent-server", { apiKey });
  const backend: Backend = {
    id: "test",
    name: "Test",
    host: address,
    apiKey,
    kind: "local",
  };
  const control = (path: string, method: string, body?: unknown) =>
    fetch(`${address}/api/stand-in/${path}`, {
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
