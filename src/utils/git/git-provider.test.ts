/*
 * Checks how repository addresses, branch names, prompt wording and the use of installations
 * differ from one provider to another.
 */
import { expect, it } from "vitest";
import { getGitPushPrompt } from "./git-prompts.ts";
import { usesProviderInstallations } from "./git-provider.ts";
import { buildRepositoryWebUrl, encodeBranchPath } from "./repository-paths.ts";

// An escape already in a repository path stays, as in `re%20po`, while a lone percent sign becomes
// `%25`. Azure DevOps ignores the host and gets `_git` only with three path parts.
it.each([
  ["github", "my org/re%20po", undefined, "https://github.com/my%20org/re%20po"],
  ["gitlab", "group/sub/100%", " git.example.com ", "https://git.example.com/group/sub/100%25"],
  [
    "azure_devops",
    "org/my project/repo",
    "ignored.example.com",
    "https://dev.azure.com/org/my%20project/_git/repo",
  ],
  ["azure_devops", "project/repo", null, "https://dev.azure.com/project/repo"],
  [
    "bitbucket_data_center",
    "KEY/slug/more",
    "http://bb.local",
    "http://bb.local/projects/KEY/repos/slug",
  ],
])("addresses the %s repository %s", (provider, repository, host, address) => {
  expect(buildRepositoryWebUrl(provider, repository, host)).toBe(address);
});

it("speaks each git provider's language", () => {
  // In a branch name a percent sign is literal, so `%20` becomes `%2520`, unlike in the repository
  // paths above; the slash stays.
  expect(encodeBranchPath("fix/50%20 off")).toBe("fix/50%2520%20off");
  expect(getGitPushPrompt("gitlab")).toContain("on GitLab, but do NOT create a merge request.");
  expect(getGitPushPrompt(null)).toContain("on GitHub, but do NOT create a pull request.");
  const providers = ["github", "bitbucket", "gitlab", undefined];
  expect(providers.map((provider) => usesProviderInstallations(provider, "cloud"))).toEqual([
    true,
    true,
    false,
    false,
  ]);
  // The same key gave true for the cloud, so here the backend alone decides.
  expect(usesProviderInstallations("github", "local")).toBe(false);
});
