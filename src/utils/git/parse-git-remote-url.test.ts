import { expect, it } from "vitest";
import { parseGitRemoteUrl } from "./parse-git-remote-url.ts";
import { readRepositoryAddress } from "./read-repository-address.ts";

it.each([
  [" https://user:key@GitHub.com/a/b.git\n", "github.com", "a/b", "github"],
  ["git@gitlab.com:a/b/c.git", "gitlab.com", "a/b/c", "gitlab"],
  ["ssh://git@Git.example:2222/a/b%20c/", "git.example", "a/b c", null],
  ["https://git.example/a/b%2Fc/100%", "git.example", "a/b%2Fc/100%", null],
  [
    "git@ssh.dev.azure.com:v3/org/project/name",
    "dev.azure.com",
    "org/project/name",
    "azure_devops",
  ],
  [
    "https://org@dev.azure.com/org/project/_git/name",
    "dev.azure.com",
    "org/project/name",
    "azure_devops",
  ],
  ["https://github.com/", "github.com", null, "github"],
])("reads the remote %s", (text, host, repository, provider) => {
  const parsed = parseGitRemoteUrl(text);
  expect(parsed).toMatchObject({ repository, provider });
  expect(parsed?.host?.toLowerCase()).toBe(host);
});

it.each(["", "  ", null, "/srv/git/name.git", "../name", "git@host"])(
  "takes %j for no address of a host",
  (text) => expect(parseGitRemoteUrl(text)).toBeNull(),
);

it.each([
  ["https://github.com/a/b/blob/main/README.md", "a/b"],
  ["https://github.com/a/b.git", "a/b"],
  ["https://gitlab.com/a/b/c/-/issues/1", "a/b/c"],
  ["https://git.example/a/b/c/-/tree/main", "a/b/c"],
  ["https://dev.azure.com/org/project/_git/name?version=GBmain", "org/project/name"],
  ["https://github.com/a", null],
  ["a/b", null],
])("finds the repository of the pasted text %s", (text, repository) => {
  expect(readRepositoryAddress(text)).toBe(repository);
});
