// @vitest-environment jsdom
import { execFileSync } from "node:child_process";
import { mkdirSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { LocalGitService } from "./local-git-service.ts";

const git = (folder: string, ...args: string[]) =>
  execFileSync(
    "git",
    ["-C", folder, "-c", "user.name=a", "-c", "user.email=a@b.example", ...args],
    {
      stdio: "ignore",
    },
  );

function addRepository(folder: string, remote?: string): void {
  mkdirSync(folder, { recursive: true });
  git(folder, "init", "--initial-branch=main");
  git(folder, "commit", "--allow-empty", "--message=First");
  if (remote) git(folder, "remote", "add", "origin", remote);
}

test("a folder tells of its repository as the agent makes it", async () => {
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  const root = mkdtempSync(join(tmpdir(), "local-git-"));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const detect = () => LocalGitService.detectLocalGitInfo(root);
  const nothing = { repository: null, provider: null, host: null, branch: null };
  const tools = { repository: "acme/tools", provider: "github", host: "github.com" };

  expect(await detect()).toEqual(nothing);

  const clone = join(root, "-a 'clone'");
  addRepository(clone, "https://ada:secret@github.com/acme/tools.git");
  expect(await detect()).toEqual({ ...tools, branch: "main" });
  git(clone, "checkout", "--detach");
  expect(await detect()).toEqual({ ...tools, branch: null });

  addRepository(join(root, "a/second"), "git@github.com:acme/other.git");
  expect(await detect()).toEqual(nothing);

  // The folder's own repository goes before those below it.
  addRepository(root);
  expect(await detect()).toEqual({ ...nothing, branch: "main" });
  git(root, "remote", "add", "origin", "ssh://git@git.example:2222/lab/tools.git");
  expect(await detect()).toEqual({
    repository: "lab/tools",
    provider: null,
    host: "git.example",
    branch: "main",
  });
});
