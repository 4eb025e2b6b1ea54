import { expect, test } from "vitest";
import { getRepositoryWebUrl, redactRepositoryUrl } from "./repository-address.ts";

test.each([
  [
    " https://me:token@git.example/org/repo.git",
    "https://git.example/org/repo.git",
    "https://git.example/org/repo",
  ],
  ["HTTPS://token@git.example/a@b", "HTTPS://git.example/a@b", "https://git.example/a@b"],
  [
    "ssh://git:secret@git.example:22/org/repo.git",
    "ssh://git@git.example:22/org/repo.git",
    "https://git.example/org/repo",
  ],
  ["ssh://git@git.example/repo", "ssh://git@git.example/repo", "https://git.example/repo"],
  ["git@git.example:org/repo.git", "git@git.example:org/repo.git", "https://git.example/org/repo"],
  [
    "git@ssh.dev.azure.com:v3/org/project/repo",
    "git@ssh.dev.azure.com:v3/org/project/repo",
    "https://dev.azure.com/org/project/_git/repo",
  ],
  ["/srv/git/repo.git", "/srv/git/repo.git", null],
  ["", "", null],
])("%s is shown as %s, and leads to %s", (address, shown, page) => {
  expect([redactRepositoryUrl(address), getRepositoryWebUrl(address)]).toEqual([shown, page]);
});
