/*
 * Builds the surroundings of the tunnel tests: a TCP server in the role of the agent server, a
 * local provider that is given its address, and a client of that provider. The server has to
 * listen first, because its port is known only then. The session comes from the first agent config
 * and is handed out once it is ready.
 */
import { once } from "node:events";
import { type AddressInfo, createServer, type Socket } from "node:net";
import { onTestFinished } from "vitest";
import { startManagedAgents } from "../../../platform/managed-agents/src/start-managed-agents.ts";
import { createDravApiClient } from "./drav-api-client.ts";
import { ensureSessionAwake } from "./ensure-session-awake.ts";

export const getToken = () => "a".repeat(64);

/** A session that is ready, and in which the given server stands for the agent server. */
export async function openSessionForTest(serve: (connection: Socket) => void = () => {}) {
  const server = createServer(serve).listen(0, "127.0.0.1");
  await once(server, "listening");
  const guest = `127.0.0.1:${(server.address() as AddressInfo).port}`;
  const provider = await startManagedAgents({ guest, stepMs: 10, isControlled: true });
  // Registered before the session is created, so both servers are closed even when a later step
  // throws.
  onTestFinished(async () => {
    await provider.close();
    server.close();
  });
  const api = createDravApiClient({ getToken, baseUrl: provider.address });
  const { configs } = await api.listAgentConfigs();
  const created = await api.createSessionFromConfig(configs[0]?.id ?? "", "test");
  const sessionId = created?.session_id ?? "";
  await ensureSessionAwake({ api, sessionId, pollIntervalMs: 5 });
  return {
    api,
    sessionId,
    apiUrl: provider.address,
    /** Has the provider do what a healthy one would not. */
    control: (method: string, path: string, body: unknown) =>
      fetch(`${provider.address}/__stand-in/${path}`, { method, body: JSON.stringify(body) }),
  };
}
