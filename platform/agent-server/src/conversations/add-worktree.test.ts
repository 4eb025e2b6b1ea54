import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, test } from "vitest";
import { openTestServer } from "../open-test-server.ts";

test("works in a worktree of its own, which goes with the conversation unless it has changes", async () => {
  const server = await openTestServer();
  const repository = join(server.directory, "repository");
  const git = (...args: string[]) =>
    execFileSync("git", ["-c", "user.name=Test", "-c", "user.email=test@example.com", ...args], {
      cwd: repository,
      encoding: "utf8",
    }).trim();
  await mkdir(repository);
  git("init", "--quiet", "--initial-branch=main");
  const request = {
    workspace: { kind: "LocalWorkspace", working_dir: repository },
    worktree: true,
  } as const;
  await expect(server.start(request)).rejects.toMatchObject({ status: 400 });
  git("commit", "--quiet", "--allow-empty", "-m", "First");
  git("checkout", "--quiet", "-b", "feature");
  await writeFile(join(repository, "new.txt"), "new");
  git("add", ".");
  git("commit", "--quiet", "-m", "Second");

  const clean = await server.start(request);
  const changed = await server.start({ ...request, worktree_options: { base: "head" } });
  const [cleanFolder, changedFolder] = [clean, changed].map((info) => info.workspace.working_dir);
  expect(git("branch", "--list", "velquin/*").split("\n")).toHaveLength(2);
  expect(existsSync(join(cleanFolder ?? "", "new.txt"))).toBe(false);
  expect(existsSync(join(changedFolder ?? "", "new.txt"))).toBe(true);

  await writeFile(join(changedFolder ?? "", "work.txt"), "not committed");
  await server.client.deleteConversation(clean.id);
  await server.client.deleteConversation(changed.id);
  expect(existsSync(cleanFolder ?? "")).toBe(false);
  expect(existsSync(join(changedFolder ?? "", "work.txt"))).toBe(true);
});
