import { expect, it } from "vitest";
import { getGitlabRelayScopeKey, isGitlabRelayOffered } from "./gitlab-relay.ts";

const PRIVATE = { id: "1", full_name: "a/b", git_provider: "gitlab", is_public: false };
const choose = (repository: object, name = "main") =>
  getGitlabRelayScopeKey("cloud", null, {
    repository: { ...PRIVATE, ...repository },
    branch: { name },
    provider: "gitlab",
  });

it("concerns the branches of private GitLab repositories, each by itself", () => {
  expect(choose({})).toBe(choose({}));
  expect(choose({}, "next")).not.toBe(choose({}));
  for (const other of [{ is_public: undefined }, { is_public: true }, { git_provider: "github" }]) {
    expect(choose(other)).toBeNull();
  }
});

it.each([
  [7, 9, false],
  [7, 7, true],
  [null, 9, true],
  [7, null, true],
])("with connection %s serves a repository of connection %s: %s", (served, own, isOffered) => {
  const relay = { isAvailable: true, gitProviderId: served };
  expect(isGitlabRelayOffered(relay, { ...PRIVATE, git_provider_id: own })).toBe(isOffered);
});
