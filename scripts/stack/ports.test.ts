/*
 * Checks port allocation against real listeners. The tests occupy ports through one helper, which
 * records its servers in a shared list, and a hook closes them after each test. Ports expected to
 * be free are drawn with a preference of 0, which skips the preferred port.
 */
import { once } from "node:events";
import { createServer, type AddressInfo, type Server } from "node:net";
import { networkInterfaces } from "node:os";
import { afterEach, expect, test } from "vitest";
import { assertPortsFree, findFreePorts, resolveFrontendPort } from "./ports.ts";

const addresses = Object.values(networkInterfaces()).flatMap((entries) => entries ?? []);
const otherLoopback = addresses.some(({ address }) => address === "::1") ? "::1" : "127.0.0.1";

const servers: Server[] = [];
afterEach(() => {
  // splice(0) empties the list while handing it over, so no server is closed again after the next
  // test.
  for (const server of servers.splice(0)) server.close();
});

async function occupy(host: string): Promise<number> {
  const server = createServer().listen(0, host);
  servers.push(server);
  // Until the server listens, address() returns null and the port chosen for 0 is unknown.
  await once(server, "listening");
  return (server.address() as AddressInfo).port;
}

test("the preflight names every busy port, on whichever loopback address", async () => {
  const [ingress, automation] = [await occupy(otherLoopback), await occupy("127.0.0.1")];
  const free = (await findFreePorts([["agent-server", 0]])).get("agent-server") ?? 0;
  const preflight = assertPortsFree([
    ["ingress", ingress],
    ["agent-server", free],
    ["automation", automation],
  ]);
  await expect(preflight).rejects.toMatchObject({
    code: "EADDRINUSE",
    message: `Cannot start: the following ports are already in use:

   • ingress: port ${ingress}
   • automation: port ${automation}

Another agent-tavrel instance may already be running.
Stop it first, or override the occupied ports via environment variables (for ingress, --port <other> or PORT=<other>).`,
  });
});

test("the frontend gets no port that answers on the other loopback address or is reserved", async () => {
  const taken = await occupy(otherLoopback);
  expect(await resolveFrontendPort(taken)).not.toBe(taken);
  const reserved = (await findFreePorts([["reserved", 0]])).get("reserved") ?? 0;
  // Shows the port is usable, so only the reservation can explain the next refusal.
  expect(await resolveFrontendPort(reserved)).toBe(reserved);
  expect(await resolveFrontendPort(reserved, { reservedPorts: [reserved] })).not.toBe(reserved);
});
