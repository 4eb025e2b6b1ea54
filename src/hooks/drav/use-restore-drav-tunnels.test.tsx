// @vitest-environment jsdom
import { act } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import {
  getActiveBackend,
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import {
  getBackendHealthEntry,
  recordBackendFailure,
} from "#/api/backend-registry/health-store.ts";
import type { DravAuthState, DravConnectionMetadata } from "#/api/drav/drav-records.ts";
import type { DravBridge } from "#/api/drav/get-drav-bridge.ts";
import { installTestDravBridge } from "#/api/drav/install-test-drav-bridge.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useRestoreDravTunnels } from "./use-restore-drav-tunnels.ts";

const CONNECTION: DravConnectionMetadata = {
  id: "connection",
  kind: "pat",
  label: "Token",
  teamName: null,
  email: null,
  expiresAt: null,
  isExpired: false,
  isSaved: true,
};

const signedInAs = (active: DravConnectionMetadata): DravAuthState => ({
  connections: [active],
  active,
  isPersistent: true,
  canUseOAuth: false,
});

/** Opens the page with a session's backend, whose tunnel has gone with the process that had it. */
async function openPage(id: string, connection = CONNECTION) {
  // A real server answers at an address other than the registered host, so a test can tell whether
  // the backend was moved to the new tunnel.
  const { backend } = await openTestAgentServer({ apiKey: "" });
  const openTunnel = vi.fn<DravBridge["openTunnel"]>(async ({ sessionId }) => ({
    sessionId,
    status: "connected",
    remotePort: 8000,
    upstreamFailure: null,
    transport: "tunnel",
    host: backend.host,
  }));
  installTestDravBridge({ getAuthState: async () => signedInAs(connection), openTunnel });
  // The port matters: reopening asks for the same local port, here 4567.
  const host = "http://127.0.0.1:4567";
  // The tests use different ids, since health and fresh marks are kept per backend id for the
  // whole module.
  setRegisteredBackends(() => [{ ...backend, id, host, dravSessionId: "session" }]);
  setActiveBackendSelection({ backendId: id, orgId: null });
  const { result } = renderTestHook(useRestoreDravTunnels);
  return { result, openTunnel, address: backend.host };
}

/**
 * Counts one more failure in a row. The first, from 0 to 1, marks the session as lost; later ones
 * are further occasions to try a session that is still lost.
 */
const fail = (id: string) => act(async () => recordBackendFailure(id, new Error("no answer")));

test("opens the tunnel again after a start, and once whenever its session is lost", async () => {
  const { result, openTunnel, address } = await openPage("kept");
  // The keeper is loaded by a dynamic import, so nothing can have settled at the first render.
  expect(result.current).toBe("opening");
  await vi.waitFor(() => expect(result.current).toBe("reached"));
  expect(openTunnel.mock.calls).toEqual([[{ sessionId: "session", localPort: 4567 }]]);
  expect(getActiveBackend().backend.host).toBe(address);

  // Nobody looks at the page, as when the laptop is shut.
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  // The count goes from 0 to 1 and then 2. The session is now lost, but the hidden page holds back
  // the reopening.
  await fail("kept");
  await fail("kept");
  expect(openTunnel).toHaveBeenCalledTimes(1);
  hidden.mockRestore();
  // Starts the second opening at once. The failure after it arrives while that is still running,
  // so it must not start a third.
  document.dispatchEvent(new Event("visibilitychange"));
  await fail("kept");
  // A successful reopening clears the health entry, which lets the next failure count as a new
  // loss.
  await vi.waitFor(() => expect(getBackendHealthEntry("kept")).toBeNull());
  expect(openTunnel).toHaveBeenCalledTimes(2);
  expect(result.current).toBe("reached");

  // The provider can't be reached, so nothing has been woken yet.
  openTunnel.mockRejectedValueOnce(new Error("Could not reach DigitalOcean: offline"));
  await fail("kept");
  expect(openTunnel).toHaveBeenCalledTimes(3);
  // The count goes from 1 to 2, which by itself marks nothing as lost. The fourth call shows that
  // the failed third left the session marked.
  await fail("kept");
  await vi.waitFor(() => expect(getBackendHealthEntry("kept")).toBeNull());
  expect(openTunnel).toHaveBeenCalledTimes(4);
});

// With the connection expired, the keeper finds none to ask with and settles as not reached, so
// the state goes from "opening" to "lost" without a tunnel being requested.
test("wakes nothing for a sign-in that has expired, and lets the page go on", async () => {
  const { result, openTunnel } = await openPage("expired", { ...CONNECTION, isExpired: true });
  expect(result.current).toBe("opening");
  await vi.waitFor(() => expect(result.current).toBe("lost"));
  expect(openTunnel).not.toHaveBeenCalled();
});
