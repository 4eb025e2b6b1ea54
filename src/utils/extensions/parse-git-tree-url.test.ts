import { expect, test } from "vitest";
import { parseGitTreeUrl } from "./parse-git-tree-url.ts";

test.each([
  ["https://git.example/owner/repo/tree/main", "https://git.example/owner/repo", "main", null],
  [
    " https://git.example:8443/owner/repo.git/tree/release-2/apps/x%20y/?tab=1 ",
    "https://git.example:8443/owner/repo",
    "release-2",
    "apps/x y",
  ],
  ["https://u:p@git.example/a/b/c/-/tree/dev/p", "https://u:p@git.example/a/b/c", "dev", "p"],
  ["http://git.example/owner/repo/src/branch/main/p", "http://git.example/owner/repo", "main", "p"],
  ["https://git.example/owner/repo/src/main", "https://git.example/owner/repo", "main", null],
])("%s leads to a folder of a repository", (address, source, ref, repoPath) => {
  expect(parseGitTreeUrl(address)).toEqual({ source, ref, repoPath });
});

test.each(["https://git.example/owner/repo", "ssh://git@git.example/a/b/tree/main", "a folder"])(
  "%s doesn't",
  (address) => expect(parseGitTreeUrl(address)).toBeNull(),
);
