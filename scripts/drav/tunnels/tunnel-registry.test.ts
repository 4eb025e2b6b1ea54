/*
 * Checks how the registry shares, restarts and ends tunnels when several callers want the same
 * session. Each test controls the waking, while the tunnels are real listeners on this machine.
 * They need no provider, because a tunnel dials only when somebody connects to its port.
 */
import { once } from "node:events";
import { type AddressInfo, createServer } from "node:net";
import { expect, onTestFinished, test, vi } from "vitest";
import { getToken } from "./open-session-for-test.ts";
import { createTunnelRegistry } from "./tunnel-registry.ts";

function openRegistry() {
  const ensureAwake = vi.fn<() => Promise<void>>(async () => {});
  const registry = createTunnelRegistry({ ensureAwake });
  onTestFinished(registry.detachAll);
  const attach = (sessionId: string, options = {}) =>
    registry.attach({ sessionId, remotePort: 8000, getAccessToken: getToken, ...options });
  return { ensureAwake, registry, attach };
}

test("gives all who ask for a session the same tunnel, and wakes it for each that comes later", async () => {
  const { ensureAwake, registry, attach } = openRegistry();
  // The second call finds the entry of the first still connecting and waits for the same attempt.
  const [first, second] = await Promise.all([attach("a"), attach("a")]);
  expect(first).toMatchObject({ status: "connected", remotePort: 8000 });
  expect(second).toEqual(first);
  expect(ensureAwake).toHaveBeenCalledOnce();
  // The tunnel is already up, so the port asked for here has no effect.
  expect(await attach("a", { localPort: 1 })).toEqual(first);
  expect(ensureAwake).toHaveBeenCalledTimes(2);
  expect(registry.get("a")).toEqual(first);
});

test("tells of a failed attempt until the next", async () => {
  const { ensureAwake, registry, attach } = openRegistry();
  // Only one wake-up fails. The second caller, who waited for it, then starts an attempt of its
  // own, and that one succeeds.
  ensureAwake.mockRejectedValueOnce(new Error("It is gone."));
  const [first, second] = await Promise.allSettled([attach("a"), attach("a")]);
  expect(first).toMatchObject({ reason: new Error("It is gone.") });
  expect(second).toMatchObject({ value: { status: "connected" } });
  ensureAwake.mockRejectedValueOnce(new Error("It is gone."));
  await expect(attach("b")).rejects.toThrow("It is gone.");
  // The failed entry stays in the registry, so the error can be read until an attach replaces it
  // or a detach removes it.
  expect(registry.get("b")).toMatchObject({ status: "error", error: "It is gone." });
});

test("takes another port when the one of last time is taken", async () => {
  const { attach } = openRegistry();
  const other = createServer().listen(0, "127.0.0.1");
  await once(other, "listening");
  onTestFinished(() => void other.close());
  const { port } = other.address() as AddressInfo;
  const { localPort } = await attach("a", { localPort: port });
  expect(localPort).not.toBe(port);
});

test("stops waiting for a session that is detached meanwhile", async () => {
  const registry = createTunnelRegistry({
    // Resolves on the detach instead of failing, so the registry still goes on to start the
    // tunnel. The detach has to wait for that and stop it.
    ensureAwake: ({ signal }) => once(signal, "abort"),
  });
  const options = { remotePort: 8000, getAccessToken: getToken, owner: "me" };
  const attempts = ["a", "a", "b"].map((sessionId) => registry.attach({ ...options, sessionId }));
  // Collected before the detach, so that each rejection has a handler when it comes.
  const outcomes = Promise.allSettled(attempts);
  await registry.detachOwnedBy("somebody else");
  expect(registry.get("a")).toMatchObject({ status: "connecting" });
  await registry.detachOwnedBy("me");
  expect(registry.get("a")).toBeNull();
  for (const outcome of await outcomes) {
    expect(outcome).toMatchObject({ reason: { message: expect.stringContaining("disconnected") } });
  }
});
