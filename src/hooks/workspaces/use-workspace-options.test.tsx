// @vitest-environment jsdom
import { act } from "@testing-library/react";
import { mkdir, mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { WorkspacesService } from "#/api/workspaces-service/workspaces-service.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useWorkspaceOptions } from "./use-workspace-options.ts";

/**
 * The id is the path, as in the options built from a parent's folders, so the expected values can
 * be made with it too.
 */
const make = (path: string, name = path) => ({ id: path, name, path });

/**
 * Makes a real folder with "one" and "two" in it and removes it when the calling test ends.
 */
async function openFolder() {
  const folder = await mkdtemp(join(tmpdir(), "parent-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  for (const name of ["one", "two"]) await mkdir(join(folder, name));
  return folder;
}

// The saved folder "one" also lies in a saved parent, so it reaches the list by both ways and must
// appear once.
test("a saved folder takes the place that it has in its parent, and one lost parent hides no other", async () => {
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  const parent = await openFolder();
  await WorkspacesService.addWorkspaceParents([make("/lost"), make(parent)]);
  await WorkspacesService.addWorkspaces([make("/alone"), make(join(parent, "one"), "Mine")]);
  const { result } = renderTestHook(() => useWorkspaceOptions());
  await vi.waitFor(() => expect(result.current.isLoading).toBe(false));
  // "/lost" cannot be listed. That alone sets the error, while the folders of the other parent
  // still arrive.
  expect(result.current.isError).toBe(true);
  // The parent puts "one" into the map first. The saved entry then replaces the value but keeps
  // the place, so "Mine" stands before "two" and has no parentPath. "/alone" is a new key and goes
  // to the end.
  expect(result.current.workspaces).toEqual([
    make(join(parent, "one"), "Mine"),
    { ...make(join(parent, "two"), "two"), parentPath: parent },
    make("/alone"),
  ]);
});

test("the folders of one machine are never shown for another", async () => {
  const first = await openTestAgentServer();
  const second = await openTestAgentServer();
  // The backend's id is part of the query key, so the second server needs one of its own.
  const backends = [first.backend, { ...second.backend, id: "other" }];
  setRegisteredBackends(() => backends);
  onTestFinished(() => setActiveBackendSelection(null));
  await WorkspacesService.addWorkspaces([make("/first")]);
  const { result } = renderTestHook(() => useWorkspaceOptions());
  const paths = () => result.current.workspaces.map(({ path }) => path);
  await vi.waitFor(() => expect(paths()).toEqual(["/first"]));
  act(() => setActiveBackendSelection({ backendId: "other", orgId: null }));
  // Checked right after the switch, before the second server's answer has been waited for: the
  // list of the first must not stay on show meanwhile.
  expect(paths()).toEqual([]);
  await vi.waitFor(() => expect(result.current.isLoading).toBe(false));
  // Nothing was saved on the second server, so its own answer is empty as well.
  expect(paths()).toEqual([]);
});
