// @vitest-environment jsdom
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import { screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, onTestFinished, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { SecretsService } from "#/api/secrets/secrets-service.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { startRehearsalServer } from "../../../../../platform/agent-server/src/mcp/start-rehearsal-server.ts";
import { InstallServerModal } from "./install-server-modal.tsx";

/**
 * The rehearsal server is started with this key, while the tests type either this one or a wrong
 * one.
 */
const KEY = "open sesame 4711";

/**
 * Starts a rehearsal server and describes it as a catalogue entry. Two of its addresses have the
 * `javascript:` scheme, one in `docsUrl` and one in the help text, to show that neither becomes a
 * working link.
 */
async function openLibrary(): Promise<IntegrationCatalogEntry> {
  const { url, close } = await startRehearsalServer([], { env: { REHEARSAL_API_KEY: KEY } });
  // Registered before the entry is returned, so the server is closed even if the test fails later.
  onTestFinished(close);
  return {
    id: "library",
    name: "Library",
    description: "Books",
    docsUrl: "javascript:alert(1)",
    connectionOptions: [
      {
        id: "key",
        provider: "mcp",
        transport: { kind: "shttp", url },
        auth: {
          strategy: "bearer",
          credentialSecretName: "LIBRARY_KEY",
          saveCredentialAsSecretByDefault: true,
          credentialHelp: "Ask [here](https://a.example), not [there](javascript:alert(1)).",
        },
      },
    ],
  };
}

/**
 * Mounts the dialog with two registered backends that differ only in their id, so a test can move
 * to the other one without a second server.
 */
async function open() {
  const { backend, setFaults, getRequests } = await openTestAgentServer();
  // The tests of this file share the service, so settings cached by an earlier one could otherwise
  // answer for the new server.
  SettingsService.invalidateCache();
  setRegisteredBackends(() => [backend, { ...backend, id: "other" }]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const entry = await openLibrary();
  const onClose = vi.fn<() => void>();
  const onSuccess = vi.fn<() => void>();
  const { unmount } = renderTestElement(
    <InstallServerModal entry={entry} onClose={onClose} onSuccess={onSuccess} />,
  );
  const user = userEvent.setup();
  return {
    onClose,
    onSuccess,
    unmount,
    // Types behind what the field already holds, so a second attempt has to clear the field first.
    // Enter submits the form.
    install: (key: string) =>
      user.type(screen.getByTestId("mcp-install-field-api_key"), `${key}{Enter}`),
    // The delay leaves a gap between the arrival of a request and its answer, in which a test can
    // act.
    delay: (method: string, path: string) => setFaults({ method, path, delay_ms: 300 }),
    waitForRequest: (path: string) =>
      waitFor(async () =>
        expect((await getRequests()).map((request) => request.path)).toContain(path),
      ),
    // Drops the cache first, so the names show what was really stored.
    readNames: async () => {
      SettingsService.invalidateCache();
      return Object.keys((await SettingsService.readSettings()).mcp_config);
    },
  };
}

test("a service is saved once its key is right, and the key becomes a secret, too", async () => {
  const { install, readNames, onClose, onSuccess } = await open();
  const addresses = screen.getAllByRole("link").map((link) => link.getAttribute("href"));
  // Two links, not three: the `docsUrl` gives none at all, while the help text keeps both of its
  // links and turns the second into `#`.
  expect(addresses).toEqual(["https://a.example", "#"]);

  await install("wrong");
  expect((await screen.findByRole("alert")).textContent).toBe(I18nKey.MCP$TEST_ERROR_CREDENTIALS);
  expect(await readNames()).toEqual([]);

  await userEvent.clear(screen.getByTestId("mcp-install-field-api_key"));
  await install(KEY);
  await waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  expect(onSuccess).toHaveBeenCalledOnce();
  expect(await readNames()).toEqual(["library"]);
  // Nobody touched the switch: `saveCredentialAsSecretByDefault` turned it on.
  expect(await SecretsService.getSecretsOrThrow()).toMatchObject([{ name: "LIBRARY_KEY" }]);
});

// The first case removes the component, the second only changes the active backend. Either must
// keep a test under way from leading to a save.
test.each<[event: string, leave: (unmount: () => void) => void]>([
  ["the dialog was closed", (unmount) => unmount()],
  [
    "the user has gone to another backend",
    () => setActiveBackendSelection({ backendId: "other", orgId: null }),
  ],
])("nothing is saved any more after %s", async (_event, leave) => {
  const { install, delay, waitForRequest, readNames, unmount, onClose } = await open();
  const path = "/api/mcp/test";
  await delay("POST", path);
  await install(KEY);
  await waitForRequest(path);
  leave(unmount);
  // No event tells that a save did not happen, so the wait has to outlast the delayed answer: 1000
  // ms against 300 ms.
  await new Promise((resolve) => setTimeout(resolve, 1000));
  expect(await readNames()).toEqual([]);
  expect(onClose).not.toHaveBeenCalled();
});

test("a save that has begun takes the secrets along, also when the dialog is closed", async () => {
  const { install, delay, waitForRequest, readNames, unmount, onSuccess } = await open();
  // Here the save is delayed and not the test, so `unmount` falls between the request that stores
  // the server and the secrets that follow it.
  const path = "/api/settings/mcp/library";
  await delay("POST", path);
  await install(KEY);
  await waitForRequest(path);
  unmount();
  await waitFor(async () => expect(await SecretsService.getSecretsOrThrow()).toHaveLength(1));
  expect(await readNames()).toEqual(["library"]);
  expect(onSuccess).not.toHaveBeenCalled();
});
