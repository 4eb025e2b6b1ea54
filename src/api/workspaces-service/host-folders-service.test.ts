/*
 * Runs the folder search and the open-folder check against a test agent server and real temporary
 * folders. Each test registers its server as the sole backend before it calls the service. Where
 * the server itself would not give the wanted answer, setFaults replaces its reply for the search
 * route.
 */
import { mkdir, mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { assertFolderIsOpen } from "./assert-folder-is-open.ts";
import { HostFoldersService } from "./host-folders-service.ts";

async function openServerWithFolder() {
  const server = await openTestAgentServer();
  setRegisteredBackends(() => [server.backend]);
  const folder = await mkdtemp(join(tmpdir(), "folders-"));
  // The folder is removed with all that a test has made in it, also when the test fails.
  onTestFinished(() => rm(folder, { recursive: true }));
  return { ...server, folder };
}

test("folders are found under whatever names they have", async () => {
  const { folder } = await openServerWithFolder();
  // Quotes, a line break, a right-to-left override and characters with a meaning in URLs must all
  // survive the way to the server and back.
  const names = ["a \"b\" 'c'", "line\nfeed", "right\u202eleft", "100% & more?#"];
  for (const name of names) await mkdir(join(folder, name, "inner"), { recursive: true });
  const found = await HostFoldersService.searchAllSubdirectories(folder);
  // Sets are compared, so the order of the answer doesn't matter.
  expect(new Set(found.map(({ name }) => name))).toEqual(new Set(names));
  for (const { path } of found) {
    // The returned path is searched in turn, which shows that it can be used as it stands.
    expect(await HostFoldersService.searchAllSubdirectories(path)).toMatchObject([
      { name: "inner" },
    ]);
  }
});

test("a search that leads in a circle ends", async () => {
  const { setFaults, folder } = await openServerWithFolder();
  // Each answer names page "2" as the next. The first records it, the second finds it recorded and
  // throws.
  const body = { items: [], next_page_id: "2" };
  await setFaults({ method: "GET", path: "/api/file/search_subdirs", body });
  await expect(HostFoldersService.searchAllSubdirectories(folder)).rejects.toThrow(
    "File search returned a repeated page id",
  );
});

test("nothing starts in a folder that is gone, unless the server can't tell", async () => {
  const { setFaults, folder } = await openServerWithFolder();
  await assertFolderIsOpen(folder);
  const gone = join(folder, "gone");
  await expect(assertFolderIsOpen(gone)).rejects.toMatchObject({
    response: { detail: `${gone} does not exist.` },
  });
  // This detail is that of an unknown route, which assertFolderIsOpen lets pass although the
  // folder is gone.
  const answer = { status: 404, body: { detail: "Not Found" } };
  await setFaults({ method: "GET", path: "/api/file/search_subdirs", ...answer });
  await assertFolderIsOpen(gone);
});
