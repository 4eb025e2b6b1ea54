// @vitest-environment jsdom
import { tmpdir } from "node:os";
import { expect, test } from "vitest";
import { openTestCloud, startCloudConversation } from "#/api/cloud/open-test-cloud.ts";
import { openTestConversation } from "./open-test-conversation.ts";
import { updateConversationRepository } from "./update-conversation-repository.ts";

const folder = tmpdir();
const none = { selected_repository: null, selected_branch: null, git_provider: null };

// The conversation starts with its folder and all three repository fields set, so each step below
// must change those fields and leave the folder as it is.
test("an agent server's conversation changes its repository, and can be without one", async () => {
  const { id } = await openTestConversation({
    workingDirOverride: folder,
    metadata: { selected_repository: "acme/app", selected_branch: "main", git_provider: "github" },
  });
  // What another browser sees comes from the tags alone.
  localStorage.clear();
  const changed = await updateConversationRepository(id, "acme/web", null, "gitlab");
  // Spread over `none`, this expects the branch "main" to be gone, since the change names no
  // branch. `toMatchObject` lets other tags pass, such as one for the provider.
  const web = { ...none, selected_repository: "acme/web", git_provider: "gitlab" };
  expect(changed).toMatchObject({ ...web, tags: { workspace: folder, repository: "acme/web" } });
  expect(await updateConversationRepository(id, null)).toMatchObject({
    ...none,
    selected_workspace: folder,
  });
  // No record is found for this id, so no tags are sent, and the missing record becomes the error.
  await expect(updateConversationRepository("unknown", "acme/web")).rejects.toThrow(
    "Conversation unknown was not found",
  );
});

test("a cloud that keeps its conversation as it was is no success", async () => {
  const { planAnswer } = await openTestCloud();
  const id = await startCloudConversation("A task");
  // The planned answer is tied to this conversation's path, so the refusal meets the repository
  // change itself.
  await planAnswer("PATCH", `/api/v1/app-conversations/${id}`, 500, { detail: "Full" });
  await expect(updateConversationRepository(id, "acme/web")).rejects.toThrow("500");
});
