/*
 * Runs one session from creation to destruction against a real provider, through the API client
 * and the tunnel that the scripts use. A shell loop that writes to a file shows whether the
 * sandbox's processes run, and the close codes that the tunnel saw show why a connection failed.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { BashClient } from "@velquin/agent-server-client";
import { expect, onTestFinished, test, vi } from "vitest";
import { createDravApiClient } from "../../../scripts/drav/tunnels/drav-api-client.ts";
import { startPortForwardTunnel } from "../../../scripts/drav/tunnels/start-port-forward-tunnel.ts";
import { startManagedAgents } from "./start-managed-agents.ts";

test("runs each session's agent server, which stands still while paused", async () => {
  // Short steps keep the waits small: after a resume the port opens 100 ms later and not a second.
  const provider = await startManagedAgents({ stepMs: 50 });
  onTestFinished(() => provider.close());
  const getToken = () => "a".repeat(64);
  const api = createDravApiClient({ getToken, baseUrl: provider.address });
  const { configs } = await api.listAgentConfigs();
  const session = await api.createSessionFromConfig(configs[0]?.id ?? "", "first");
  const sessionId = session?.session_id ?? "";
  const tunnel = await startPortForwardTunnel({
    sessionId,
    remotePort: 8000,
    getAccessToken: getToken,
    apiUrl: provider.address,
    log: () => {},
  });
  onTestFinished(tunnel.stop);
  const host = `http://127.0.0.1:${tunnel.localPort}`;
  // The session is still PROVISIONING at first, and connections are closed with 4011 until it is
  // READY.
  await vi.waitFor(async () => expect((await fetch(`${host}/server_info`)).ok).toBe(true));
  const bash = new BashClient({ host, apiKey: "" });
  const run = async (command: string) => (await bash.executeCommand({ command })).stdout?.trim();

  // The sandbox's directory is also visible to the test, which reads the file directly and so can
  // count while the agent server is paused.
  const home = (await run("pwd")) ?? "";
  const countTicks = () => readFileSync(join(home, "ticks")).length;
  // Runs in the background, so the command returns while the loop goes on.
  await run("(while sleep 0.01; do printf . >> ticks; done) &");
  await vi.waitFor(() => expect(countTicks()).toBeGreaterThan(1));
  await api.pauseSession(sessionId);
  const ticks = countTicks();
  // A loop still running would add up to about ten ticks in this time.
  await pause(100);
  expect(countTicks()).toBe(ticks);
  await expect(fetch(`${host}/server_info`)).rejects.toThrow("fetch failed");
  expect(tunnel.getLastUpstreamFailure()).toMatchObject({ closeCode: 4011 });

  await api.resumeSession(sessionId);
  // Retried, because connections are refused until the session is READY and its port is open. The
  // same directory shows that the session kept its sandbox.
  await vi.waitFor(async () => expect(await run("pwd")).toBe(home));
  // More ticks than before show that the loop outlived the pause.
  expect(countTicks()).toBeGreaterThan(ticks);

  await api.destroySession(sessionId);
  // No waiting is needed, since the call is answered only after the sandbox has ended.
  expect(existsSync(home)).toBe(false);
  await expect(fetch(`${host}/server_info`)).rejects.toThrow("fetch failed");
  expect(tunnel.getLastUpstreamFailure()).toMatchObject({ closeCode: 4001 });
});
