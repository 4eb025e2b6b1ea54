// @vitest-environment jsdom
import { expect, test } from "vitest";
import { openTestConversation } from "./open-test-conversation.ts";
import { updateConversationRepository } from "./update-conversation-repository.ts";

const none = { selected_repository: null, selected_branch: null, git_provider: null };

test("an agent server's conversation changes its repository, and can be without one", async () => {
  const { id } = await openTestConversation({
    workingDirOverride: "app",
    metadata: { selected_repository: "acme/app", selected_branch: "main", git_provider: "github" },
  });
  // What another browser sees comes from the tags alone.
  localStorage.clear();
  const changed = await updateConversationRepository(id, "acme/web", null, "gitlab");
  const web = { ...none, selected_repository: "acme/web", git_provider: "gitlab" };
  expect(changed).toMatchObject({ ...web, tags: { workspace: "app", repository: "acme/web" } });
  expect(await updateConversationRepository(id, null)).toMatchObject({
    ...none,
    selected_workspace: "app",
  });
  await expect(updateConversationRepository("unknown", "acme/web")).rejects.toThrow(
    "Conversation unknown was not found",
  );
});
