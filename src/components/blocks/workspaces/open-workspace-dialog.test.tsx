// @vitest-environment jsdom
import { screen, waitFor, within } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { mkdir, mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { WorkspacesService } from "#/api/workspaces-service/workspaces-service.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import type { Workspace } from "#/types/workspace.ts";
import { OpenWorkspaceDialog } from "./open-workspace-dialog.tsx";

/**
 * Where the dialog remembers the folder chosen last.
 */
const KEY = "vq:home-selected-workspace-path";
const app = { id: "/srv/app", name: "app", path: "/srv/app" };

// The storage outlives a test, so a folder remembered by one would be chosen in the next.
beforeEach(() => sessionStorage.clear());

/**
 * Makes the test server the only backend, and returns it so that a test can fake its answers.
 */
async function openServer() {
  const server = await openTestAgentServer();
  setRegisteredBackends(() => [server.backend]);
  return server;
}

/**
 * Returns the spy for confirmations, the one result that a caller of the dialog sees.
 */
function openDialog() {
  const onConfirm = vi.fn<(workspace: Workspace) => void>();
  renderTestElement(<OpenWorkspaceDialog isOpen onClose={() => {}} onConfirm={onConfirm} />);
  return onConfirm;
}

/**
 * Looked up again for each use, so no test holds on to an element that was replaced.
 */
const field = () => screen.findByRole<HTMLInputElement>("combobox");
const press = async (name: string) => userEvent.click(await screen.findByRole("button", { name }));

// The folder's name has a line feed, which must come through the listing, the saving and the
// storage unchanged.
test("a folder that was found on the machine is chosen at once, and confirmed", async () => {
  const { setFaults } = await openServer();
  const home = await mkdtemp(join(tmpdir(), "home-"));
  onTestFinished(() => rm(home, { recursive: true }));
  await mkdir(join(home, "line\nfeed"));
  // The home ends in a slash, while the path expected below has no doubled one.
  await setFaults({ method: "GET", path: "/api/file/home", body: { home: `${home}/` } });

  const onConfirm = openDialog();
  // A click on a field that is still disabled would do nothing.
  await waitFor(async () => expect((await field()).disabled).toBe(false));
  await userEvent.click(await field());
  await press(I18nKey.HOME$ADD_WORKSPACES);
  const browser = within(await screen.findByTestId("folder-browser"));
  // A pattern, because the row's accessible name also holds the label of its kind.
  await userEvent.click(await browser.findByRole("button", { name: /line/ }));
  // The new folder is empty. Its message shows that it has been read, which is what enables the
  // add buttons.
  await waitFor(() => expect(browser.queryByText(I18nKey.HOME$NO_WORKSPACES)).not.toBeNull());
  await press(I18nKey.HOME$ADD_THIS_DIRECTORY);

  const path = join(home, "line\nfeed");
  // The folder is chosen only after it has been saved, which takes a moment.
  await waitFor(() => expect(sessionStorage.getItem(KEY)).toBe(path));
  // A search without a match is given up, and confirms nothing.
  await userEvent.type(await field(), "other{Enter}");
  expect(onConfirm).not.toHaveBeenCalled();
  // Typing clicks the field first by default. Without that click, Enter meets the field as the
  // last step left it.
  await userEvent.type(await field(), "{Enter}", { skipClick: true });
  expect(onConfirm).toHaveBeenCalledWith({ id: path, name: "line\nfeed", path });
});

// The folder /srv/gone is neither saved nor found under the parent. With status 500 the scan fails
// and proves nothing; without a status it really runs.
test.each([
  ["kept while it can't be looked for", 500, "/srv/gone"],
  ["forgotten once it is known to be gone", undefined, null],
])("the folder chosen last is %s", async (_name, status, kept) => {
  const { setFaults } = await openServer();
  await WorkspacesService.addWorkspaces([app]);
  await WorkspacesService.addWorkspaceParents([{ id: "/", name: "/", path: tmpdir() }]);
  if (status) await setFaults({ method: "GET", path: "/api/file/search_subdirs", status });
  // Stored before the dialog opens, as if left over from an earlier choice.
  sessionStorage.setItem(KEY, "/srv/gone");
  openDialog();
  // The path is in the storage from the start, so without waiting for the error the check below
  // would pass before the scan had failed.
  if (status) await screen.findByText(I18nKey.HOME$WORKSPACE_SCAN_ERROR);
  await waitFor(() => expect(sessionStorage.getItem(KEY)).toBe(kept));
});
