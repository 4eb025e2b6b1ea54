/*
 * Checks the pull request and branch addresses for each provider's layout, and how a host becomes
 * a base address.
 */
import { expect, it } from "vitest";
import { getGitProviderBaseUrl } from "./git-provider-base-url.ts";
import { getBranchUrl, getPullRequestUrl } from "./git-web-urls.ts";

// A slash in the branch name stays where the branch is part of the path, but becomes `%2F` in a
// query. The last four rows expect an empty string: a path with too few parts, a self-hosted
// provider without a host, or an unknown provider.
it.each([
  ["github", "a/b", null, "https://github.com/a/b/pull/7", "https://github.com/a/b/tree/fix/a%20b"],
  [
    "gitlab",
    "a/b/c",
    "git.example/",
    "https://git.example/a/b/c/-/merge_requests/7",
    "https://git.example/a/b/c/-/tree/fix/a%20b",
  ],
  [
    "bitbucket_data_center",
    "KEY/slug",
    "http://bb.local",
    "http://bb.local/projects/KEY/repos/slug/pull-requests/7",
    "http://bb.local/projects/KEY/repos/slug/browse?at=refs/heads/fix%2Fa%20b",
  ],
  [
    "azure_devops",
    "org/project/name",
    "ignored.example",
    "https://dev.azure.com/org/project/_git/name/pullrequest/7",
    "https://dev.azure.com/org/project/_git/name?version=GBfix%2Fa%20b",
  ],
  ["azure_devops", "project/name", null, "", ""],
  ["bitbucket_data_center", "KEY/slug", null, "", ""],
  ["bitbucket", "name", null, "", ""],
  ["unknown", "a/b", "git.example", "", ""],
])("addresses the pages of %s %s on %s", (provider, repository, host, pullRequest, branch) => {
  expect(getPullRequestUrl(7, provider, repository, host)).toBe(pullRequest);
  expect(getBranchUrl(provider, repository, "fix/a b", host)).toBe(branch);
});

it("takes a host for an address only when it begins like one", () => {
  expect(getGitProviderBaseUrl("gitlab", "httpgit.example")).toBe("https://httpgit.example");
  expect(getGitProviderBaseUrl("gitlab", "http://git.example")).toBe("http://git.example");
});
