// @vitest-environment jsdom
import { screen, within } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import {
  getRegisteredBackends,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import type { DravConnectionMetadata, DravSession } from "#/api/drav/drav-records.ts";
import type { DravBridge } from "#/api/drav/get-drav-bridge.ts";
import { installTestDravBridge } from "#/api/drav/install-test-drav-bridge.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { ManagedAgentsView } from "./managed-agents-view.tsx";

/**
 * The dravSessionId equals the id of the session in openView, which is what makes that row count
 * as connected.
 */
const CONNECTED: Backend = {
  id: "hosted",
  name: "first",
  host: "http://127.0.0.1:9",
  apiKey: "",
  kind: "local",
  dravSessionId: "first",
};

/**
 * Rows appear only after the sign-in state and the lists have been loaded, hence the wait of up to
 * five seconds.
 */
const findRow = (sessionId: string) =>
  screen.findByTestId(`managed-agents-session-${sessionId}`, {}, { timeout: 5000 });

/** A team with one agent, whose first session is connected. */
function openView(operations: Partial<DravBridge>) {
  // Shared with the list calls below and returned, so a test can add a session that the next fetch
  // finds.
  const sessions: DravSession[] = [{ session_id: "first", status: "SESSION_STATUS_READY" }];
  const active: DravConnectionMetadata = {
    id: "connection",
    kind: "pat",
    label: "Token",
    teamName: "Team",
    email: null,
    expiresAt: null,
    isExpired: false,
    isSaved: true,
  };
  // Operations passed by a test are spread last and so replace the defaults of the same name.
  installTestDravBridge({
    getAuthState: async () => ({
      connections: [active],
      active,
      isPersistent: true,
      canUseOAuth: false,
    }),
    listAgentConfigs: async () => ({
      configs: [{ id: "agent", name: "agent", agent: "velquin" }],
      nextPageToken: null,
    }),
    listSessions: async () => ({ sessions, nextPageToken: null }),
    // Copies the array, so that a later push doesn't change a list that was already handed out.
    listConfigSessions: async () => ({ sessions: [...sessions], nextPageToken: null }),
    closeTunnel: async () => {},
    ...operations,
  });
  setRegisteredBackends(() => [CONNECTED]);
  const onDone = vi.fn<() => void>();
  renderTestElement(<ManagedAgentsView onBack={() => {}} onDone={onDone} />);
  return { sessions, onDone };
}

test("a session that the provider doesn't stop stays connected", async () => {
  const destroySession = vi.fn<DravBridge["destroySession"]>();
  openView({ destroySession });
  const row = within(await findRow("first"));
  const stop = async () => {
    await userEvent.click(row.getByLabelText("DO_AGENTS$STOP"));
    await userEvent.click(screen.getByTestId("confirm-button"));
  };
  // Fails the first stop only; the second gets the bare mock's undefined, which counts as success.
  destroySession.mockRejectedValueOnce(new Error("A checkpoint is being made."));
  await stop();
  expect((await row.findByRole("alert")).textContent).toBe("A checkpoint is being made.");
  // The failure came before the detach, so the backend is still registered.
  expect(getRegisteredBackends()).toEqual([CONNECTED]);

  await stop();
  // Detaching follows an awaited call, so the backend may go a little later than the click.
  await vi.waitFor(() => expect(getRegisteredBackends()).toEqual([]));
  expect(destroySession).toHaveBeenLastCalledWith("first");
});

test("a new session that can't be reached tells so itself, and not its agent", async () => {
  const { sessions, onDone } = openView({
    async createSession(config_id, name) {
      const session = { session_id: "second", name, config_id, status: "SESSION_STATUS_READY" };
      sessions.push(session);
      return session;
    },
    // The session is created, and only the connecting after it fails.
    openTunnel: () => Promise.reject(new Error("The tunnel broke.")),
  });
  await findRow("first");
  await userEvent.click(screen.getByText("DO_AGENTS$NEW_SESSION"));
  const row = within(await findRow("second"));
  expect((await row.findByRole("alert")).textContent).toBe("The tunnel broke.");
  // A single alert proves that the error isn't repeated at the agent.
  expect(screen.getAllByRole("alert")).toHaveLength(1);
  // In the modal onDone closes everything, which would take the error with it.
  expect(onDone).not.toHaveBeenCalled();
});
