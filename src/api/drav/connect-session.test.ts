// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { connectDravSession, getDravBackendLocalPort } from "./connect-session.ts";
import type { DravTunnel } from "./drav-records.ts";
import { installTestDravBridge } from "./install-test-drav-bridge.ts";

afterEach(() => void vi.useRealTimers());

/** A bridge whose tunnel leads to this address and tells, time after time, how it failed last. */
function openTestTunnel(host: string, failures: Partial<DravTunnel["upstreamFailure"]>[] = []) {
  const tunnel = { sessionId: "s", status: "connected", remotePort: 8000 } as const;
  const closed: string[] = [];
  // Counts the questions; once the list is used up, its last failure is repeated. With an empty
  // list only the default failure is told.
  let asked = 0;
  installTestDravBridge({
    openTunnel: async () => ({ ...tunnel, upstreamFailure: null, transport: "tunnel", host }),
    async getTunnel() {
      const failure = failures[Math.min(asked++, failures.length - 1)];
      const upstreamFailure = { closeCode: null, httpStatus: null, message: "why", ...failure };
      return { ...tunnel, upstreamFailure };
    },
    async closeTunnel(sessionId) {
      closed.push(sessionId);
    },
  });
  return closed;
}

/** Nothing is asked at this port: `fetch` refuses it by itself. */
const UNREACHABLE = "http://127.0.0.1:9";
const closedPort = { closeCode: 4002 };

// The last column is how many seconds pass before the session is given up. A closed port is borne
// for 20; in the fourth case it opens once in between, which starts that wait anew and makes it
// 32.
test.each([
  ["without such a session", [{ closeCode: 4001 }], { reason: "refused", message: "why" }, 0],
  ["for a user without access", [{ httpStatus: 403 }], { reason: "refused" }, 0],
  ["without an agent server", [closedPort], { reason: "not-velquin" }, 20],
  [
    "whose port closes again",
    [...Array(5).fill(closedPort), {}, closedPort],
    { reason: "not-velquin" },
    32,
  ],
  ["that the provider can't reach", [{ closeCode: 4011 }], { message: "why" }, 60],
])("gives up a session %s", async (_case, failures, error, seconds) => {
  const closed = openTestTunnel(UNREACHABLE, failures);
  // Just these are faked: `setImmediate` has to stay real, as the loop below uses it to let real
  // work go on between the timers.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  const startedAt = Date.now();
  let failure: unknown;
  // The handler stores the reason, which is what ends the loop.
  const connecting = connectDravSession("s", { closeOnFailure: true }).catch(
    (reason: unknown) => (failure = reason),
  );
  // Real and faked time take turns: one real round lets pending calls settle, then the clock jumps
  // to the next timer, if there is one. A minute of retries so takes hardly any real time.
  while (!failure) {
    await new Promise(setImmediate);
    if (vi.getTimerCount() > 0) await vi.advanceTimersToNextTimerAsync();
  }
  await connecting;
  expect(failure).toMatchObject(error);
  expect(Math.round((Date.now() - startedAt) / 1000)).toBe(seconds);
  // Closed exactly once, as `closeOnFailure` asks.
  expect(closed).toEqual(["s"]);
});

test("connects without a session key, and gives up a server that wants one at once", async () => {
  // The first server wants no key, the second keeps the test server's default one.
  const [open, locked] = await Promise.all([
    openTestAgentServer({ apiKey: "" }),
    openTestAgentServer(),
  ]);
  openTestTunnel(open.backend.host);
  expect(await connectDravSession("s")).toBe(open.backend.host);
  const closed = openTestTunnel(locked.backend.host);
  // The clock is real here, so a server that was retried for long would run into the test's time
  // limit.
  await expect(connectDravSession("s")).rejects.toThrow("Invalid API key");
  // Without `closeOnFailure` the tunnel is left open after the failure.
  expect(closed).toEqual([]);
});

// Only the literal loopback address with an explicit port yields a number; a host name, a missing
// port and text that is no address yield undefined instead of an error.
test.each([
  ["http://127.0.0.1:4567", 4567],
  ["http://127.0.0.1", undefined],
  ["http://localhost:4567", undefined],
  ["not an address", undefined],
])("asks for the port of a tunnel at %s again", (host, port) => {
  expect(getDravBackendLocalPort({ host })).toBe(port);
});
