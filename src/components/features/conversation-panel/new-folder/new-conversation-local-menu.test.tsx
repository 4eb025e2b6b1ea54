// @vitest-environment jsdom
import { screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { WorkspacesService } from "#/api/workspaces-service/workspaces-service.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { NewConversationLocalMenu } from "./new-conversation-local-menu.tsx";

type Server = Awaited<ReturnType<typeof openTestAgentServer>>;

/**
 * The order counts: the folder is saved before prepare runs, so a fault set there can't hit the
 * saving, and the menu is rendered last, so that it meets the prepared server from its first
 * request.
 */
async function openMenu(prepare: (server: Server) => Promise<unknown>) {
  const server = await openTestAgentServer();
  setRegisteredBackends(() => [server.backend]);
  await WorkspacesService.addWorkspaces([{ id: "/app", name: "app", path: "/app" }]);
  await prepare(server);
  renderTestElement(
    <NewConversationLocalMenu
      toggleRef={{ current: null }}
      position={{ top: 0, left: 0, width: 256 }}
      onClose={() => {}}
    />,
  );
}

/**
 * Disabled items are in the menu too, but are left out here, so a test can tell what can be
 * pressed from what is merely shown.
 */
const listEnabled = () =>
  screen
    .getAllByRole<HTMLButtonElement>("menuitem")
    .filter(({ disabled }) => !disabled)
    .map(({ textContent }) => textContent);

test("a server that isolates its conversations starts them, but in no folder", async () => {
  await openMenu(({ setInfo }) =>
    setInfo({ conversation_runtime: "docker", available_conversation_runtimes: ["docker"] }),
  );
  await screen.findByText(I18nKey.HOME$ISOLATED_WORKSPACE_NOTICE);
  // Waiting for the row proves that the folder is shown; its absence from the enabled items below
  // then means that it is disabled, not that it hasn't loaded.
  await screen.findByText("app");
  expect(listEnabled()).toEqual([
    I18nKey.HOME$ISOLATED_WORKSPACE_NEW,
    I18nKey.HOME$MANAGE_WORKSPACES,
  ]);
});

test("a server that is too old for saved folders says so, and starts without one", async () => {
  // Only reading the saved folders fails.
  await openMenu(({ setFaults }) =>
    setFaults({ method: "GET", path: "/api/workspaces", status: 404 }),
  );
  await screen.findByText(I18nKey.HOME$WORKSPACES_UNSUPPORTED_AGENT_SERVER);
  // Adding is disabled, and managing isn't offered, as no folder or parent is known.
  expect(listEnabled()).toEqual([I18nKey.HOME$NO_WORKSPACE_OPTION]);
});

test("no folder is offered before all are known, lest it move under the pointer", async () => {
  // Besides the saved folder there is now a parent to scan, which ends in an error.
  await openMenu(() =>
    WorkspacesService.addWorkspaceParents([{ id: "/gone", name: "gone", path: "/gone" }]),
  );
  // Looked up without waiting: the loading text has to be there right after the first render.
  screen.getByText(I18nKey.HOME$LOADING);
  expect(screen.queryByText("app")).toBeNull();
  await screen.findByText("app");
  // The failed scan is reported, yet it doesn't hold back the folder that is known.
  screen.getByText(I18nKey.HOME$WORKSPACE_SCAN_ERROR);
});
