// @vitest-environment jsdom
import { expect, test } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { GitRepositoryService } from "./git-repository-service.ts";

test("one repository that can't be read doesn't cost the others", async () => {
  const { planAnswer } = await openTestCloud();
  const repository = { id: "7", full_name: "acme/app", git_provider: "github", is_public: false };
  const items = [null, {}, { ...repository, full_name: null }, { ...repository, main_branch: 1 }];
  await planAnswer("GET", "/api/v1/git/repositories/search", 200, { items });
  const page = await GitRepositoryService.searchGitRepositories({ provider: "github" });
  expect(page).toMatchObject({ items: [repository], next_page_id: null });
});
