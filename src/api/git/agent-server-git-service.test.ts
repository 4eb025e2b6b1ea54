// @vitest-environment jsdom
import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { AgentServerGitService } from "./agent-server-git-service.ts";

const service = AgentServerGitService;

test("what git says of a workspace: changes, commits and the diffs of both", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  const folder = mkdtempSync(join(tmpdir(), "git-service-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const git = (...args: string[]) =>
    execFileSync("git", ["-C", folder, "-c", "user.name=Ada", "-c", "user.email=a@b.c", ...args]);
  git("init", "--quiet");
  writeFileSync(join(folder, "a b.txt"), "one");
  git("add", ".");
  git("commit", "--quiet", "--message=First");
  writeFileSync(join(folder, "a b.txt"), "two");
  writeFileSync(join(folder, "picture.txt"), "\0\0");

  expect(await service.getGitChanges({}, folder)).toEqual([
    { status: "M", path: "a b.txt" },
    { status: "A", path: "picture.txt" },
  ]);
  const diff = await service.getGitChangeDiff({}, `${folder}/a b.txt`);
  expect(diff).toMatchObject({ original: "one", modified: "two" });
  expect(await service.getGitChangeDiff({}, `${folder}/picture.txt`)).toBeNull();

  const page = await service.getGitCommits({}, folder);
  expect(page).toMatchObject({ commits: [{ subject: "First", author: "Ada" }], hasMore: false });
  const sha = page?.commits[0]?.sha ?? "";
  expect(await service.getCommitChanges({}, folder, sha)).toEqual([
    { status: "A", path: "a b.txt" },
  ]);
  expect(await service.getGitChangeDiff({}, `${folder}/a b.txt`, sha)).toMatchObject({
    original: "",
    modified: "one",
  });

  await setFaults(
    { method: "GET", path: "/api/git/commits", status: 404 },
    { method: "GET", path: "/api/git/changes", status: 200, body: "<html>" },
  );
  expect(await service.getGitCommits({}, folder)).toBeNull();
  await expect(service.getGitChanges({}, folder)).rejects.toThrow("Invalid response from runtime");
});

test("a cloud is asked about a conversation that has no server of its own at the moment", async () => {
  const { planAnswer, getRequests } = await openTestCloud();
  const conversation = { conversationId: "a/b", conversationUrl: null };
  const path = "/api/v1/app-conversations/a%2Fb/git";
  await planAnswer("GET", `${path}/changes`, 200, [{ status: "MOVED", path: "a b" }]);
  await planAnswer("GET", `${path}/diff`, 200, { modified: "two" });

  const changes = await service.getGitChanges(conversation, "workspace/project");
  expect(changes).toEqual([{ status: "R", path: "a b" }]);
  const diff = await service.getGitChangeDiff(conversation, "workspace/project/b");
  expect(diff).toEqual({ original: "", modified: "two" });
  const queries = (await getRequests()).map(({ query }) => query.path);
  expect(queries).toEqual(expect.arrayContaining(["/workspace/project", "/workspace/project/b"]));
  await expect(service.getGitCommits(conversation, "workspace/project")).rejects.toThrow(
    "requires a conversation URL",
  );
});
