/*
 * Serves the automations on a free port of this machine for one test, and returns helpers that
 * talk to them over real HTTP. Warnings and errors of the service gather in one list, which the
 * test can inspect at any time. The cleanup is registered with the running test, so this has to be
 * called from within one.
 */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { onTestFinished } from "vitest";
import { openIdleEngine } from "./idle-engine.ts";
import { serveAutomations } from "./serve-automations.ts";

/** The service over HTTP, with runs that stay as they are unless the test brings another engine. */
export async function openTestService(
  env: NodeJS.ProcessEnv = {},
  openEngine: Parameters<typeof serveAutomations>[0]["openEngine"] = openIdleEngine,
) {
  const problems: string[] = [];
  const note = (message: string) => void problems.push(message);
  // The test's own variables are spread last and may replace the base URL.
  const automations = serveAutomations({
    env: { AUTOMATION_BASE_URL: "http://automations.example", ...env },
    host: "127.0.0.1",
    openEngine,
    log: { info: () => {}, warn: note, error: note },
  });
  const server = createServer(automations.listener);
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  // Connections and server go first, so that no new request reaches automations that are being
  // closed.
  onTestFinished(async () => {
    server.closeAllConnections();
    server.close();
    await automations.close();
  });

  /** Paths stand below "/api/automation". */
  const send = (method: string, path: string, body?: unknown, headers = {}) =>
    fetch(`${address}/api/automation${path}`, {
      method,
      headers: { "Content-Type": "application/json", ...headers },
      ...(body !== undefined && {
        body:
          typeof body === "string" || body instanceof Uint8Array
            ? (body as BodyInit)
            : JSON.stringify(body),
      }),
    });
  // Reads the body as text first, because an empty one isn't valid JSON and would make the parser
  // throw; it becomes null instead.
  const ask = async (...request: Parameters<typeof send>) => {
    const response = await send(...request);
    const text = await response.text();
    return { status: response.status, json: text === "" ? null : JSON.parse(text) };
  };
  const download = async (path: string) =>
    Buffer.from(await (await send("GET", path)).arrayBuffer());
  /** Has the service play what a test needs. */
  const control = (method: string, path: string, body: unknown) =>
    fetch(`${address}/__stand-in/${path}`, { method, body: JSON.stringify(body) });
  return { address, problems, ask, download, control };
}
