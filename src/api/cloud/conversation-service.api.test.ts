// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import type { AppConversation } from "#/types/app-conversation.ts";
import {
  batchGetCloudConversations,
  deleteCloudConversation,
  downloadCloudConversation,
  getCloudAppConversationStartTask,
  listCloudConversationFiles,
  overlayStoredRepoSelection,
  pauseCloudSandbox,
  readCloudConversationFile,
  searchCloudConversations,
  searchSharedConversations,
  updateCloudConversationPublicFlag,
  updateCloudConversationRepository,
  updateCloudConversationTags,
  updateCloudConversationTitle,
} from "./conversation-service.api.ts";
import { openTestCloud, startCloudConversation } from "./open-test-cloud.ts";

test("a conversation lives on a cloud from its start to its end", async () => {
  const { setStartPlan, planAnswer } = await openTestCloud();
  await setStartPlan({ outcome: "READY", step_ms: 5 });
  // The space in the file name tests the encoding of the query, and the JSON content tests that a
  // file's text comes back unparsed.
  const text = `run: echo '{"a": 1}' > "data 1.json"`;
  const id = await startCloudConversation(null, {
    role: "user",
    content: [{ type: "text", text }],
  });
  // A task that the cloud doesn't know is null, not an error.
  expect(await getCloudAppConversationStartTask("unknown")).toBeNull();

  const project = "/workspace/project";
  // The command runs in its own time after the start, so the listing is repeated until the file is
  // there, for at most 15 seconds.
  await vi.waitFor(async () => {
    expect(await listCloudConversationFiles(id, project)).toEqual(["./data 1.json"]);
  }, 15_000);
  const readFile = () => readCloudConversationFile(id, `${project}/data 1.json`);
  // The line break at the end comes from echo.
  expect(await readFile()).toBe('{"a": 1}\n');
  // A string must come back as its text, and null as an empty text.
  for (const [answer, content] of [
    ["# Plan\n", "# Plan\n"],
    [null, ""],
  ]) {
    await planAnswer("GET", `*/${id}/file`, 200, answer);
    expect(await readFile()).toBe(content);
  }
  const archive = await downloadCloudConversation(id);
  // A ZIP archive begins with the bytes "PK".
  expect(await archive.slice(0, 2).text()).toBe("PK");

  await updateCloudConversationTitle(id, "Errand");
  // The provider id 0 is falsy but must still be sent: only null and undefined are left out.
  await updateCloudConversationRepository(id, "acme/app", "main", "github", 0);
  await updateCloudConversationTags(id, { pinned: "true", archived: "true" });
  expect(await updateCloudConversationTags(id, { archived: null })).toMatchObject({
    title: "Errand",
    selected_repository: "acme/app",
    git_provider_id: 0,
    tags: { pinned: "true" },
  });
  // The same search finds nothing before the public flag is set and the conversation afterwards.
  expect(await searchSharedConversations()).toEqual({ items: [], next_page_id: null });
  await updateCloudConversationPublicFlag(id, true);
  expect((await searchSharedConversations()).items).toMatchObject([{ id, title: "Errand" }]);
  const { items } = await searchCloudConversations(1);
  expect(items).toMatchObject([{ id }]);
  await pauseCloudSandbox(items[0]?.sandbox_id ?? "");
  // The answer follows the order of the ids, with null in the place of the unknown one.
  expect(await batchGetCloudConversations([id, "unknown"])).toMatchObject([
    { id, sandbox_status: "PAUSED" },
    null,
  ]);
  await deleteCloudConversation(id);
  expect(await batchGetCloudConversations([id])).toEqual([null]);
});

test("an id can't lead to another route", async () => {
  const { getRequests } = await openTestCloud();
  // The slashes are encoded, so the whole id arrives as one segment, which matches no conversation
  // and gives 404.
  await expect(deleteCloudConversation("../secrets/KEY")).rejects.toMatchObject({ status: 404 });
  // Encoding would leave ".." as it is, so it is refused before a request is sent; that is why the
  // list below holds just one path.
  await expect(deleteCloudConversation("..")).rejects.toThrow("can't be part of an address");
  expect((await getRequests()).map(({ path }) => path)).toEqual([
    "/api/v1/app-conversations/..%2Fsecrets%2FKEY",
  ]);
});

test("the browser's repository fills in what the cloud left empty", () => {
  const stored = { selected_repository: "acme/app", selected_branch: "main", git_provider_id: 7 };
  localStorage.setItem(
    "velquin-agent-server-conversation-metadata",
    JSON.stringify({ known: stored }),
  );
  const overlay = (fields: Partial<AppConversation>) =>
    overlayStoredRepoSelection({ id: "known", ...fields } as AppConversation);
  // The id 7 comes from the browser because the repository does. The provider is null, as neither
  // side has one.
  expect(overlay({ selected_repository: null })).toMatchObject({ ...stored, git_provider: null });
  // The cloud names a repository of its own here, so the stored id 7, which belongs to acme/app,
  // must not be joined to it. The empty branch stays, as only null and undefined are filled in.
  expect(overlay({ selected_repository: "acme/web", selected_branch: "" })).toMatchObject({
    selected_repository: "acme/web",
    selected_branch: "",
    git_provider_id: null,
  });
  // Plain objects inherit a property of this name, which must not pass for stored metadata: the
  // conversation comes back without added fields.
  expect(overlay({ id: "constructor" })).toEqual({ id: "constructor" });
  localStorage.clear();
});
