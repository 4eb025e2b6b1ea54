import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { mkdir, rm, symlink, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, test } from "vitest";
import { eventually, openTestServer } from "../open-test-server.ts";
import { addWorktree } from "./add-worktree.ts";

/**
 * The repository has no commit yet, so each test makes its own. Name and address are passed with
 * each command, so that commits work on a machine where git has none set.
 */
async function openRepository() {
  const server = await openTestServer();
  const repository = join(server.directory, "repository");
  const git = (...args: string[]) =>
    execFileSync("git", ["-c", "user.name=Test", "-c", "user.email=test@example.com", ...args], {
      cwd: repository,
      encoding: "utf8",
    }).trim();
  await mkdir(repository);
  git("init", "--quiet", "--initial-branch=main");
  return { server, repository, git };
}

test("works in a worktree of its own, which goes with the conversation unless it has changes", async () => {
  const { server, repository, git } = await openRepository();
  const request = {
    workspace: { kind: "LocalWorkspace", working_dir: repository },
    worktree: true,
  } as const;
  // Without a commit there is nothing that a worktree could start from.
  await expect(server.start(request)).rejects.toMatchObject({ status: 400 });
  git("commit", "--quiet", "--allow-empty", "-m", "First");
  git("checkout", "--quiet", "-b", "feature");
  await writeFile(join(repository, "new.txt"), "new");
  git("add", ".");
  git("commit", "--quiet", "-m", "Second");

  // The repository now stands on "feature", and only that branch has new.txt. The file therefore
  // shows where a worktree began: without options at "main", with the base "head" at "feature".
  const clean = await server.start(request);
  const changed = await server.start({ ...request, worktree_options: { base: "head" } });
  // Nobody has named the commit: the default branch it is.
  const usual = await server.start({ ...request, worktree_options: { base: "ref", ref: "" } });
  const [cleanFolder, changedFolder] = [clean, changed].map((info) => info.workspace.working_dir);
  // One branch for each of the three starts that succeeded; the refused one has left none.
  expect(git("branch", "--list", "velquin/*").split("\n")).toHaveLength(3);
  expect(existsSync(join(usual.workspace.working_dir, "new.txt"))).toBe(false);
  expect(existsSync(join(cleanFolder ?? "", "new.txt"))).toBe(false);
  expect(existsSync(join(changedFolder ?? "", "new.txt"))).toBe(true);

  // This file is in no commit, so deleting the folder would lose it. The clean worktree has
  // nothing of the kind and goes.
  await writeFile(join(changedFolder ?? "", "work.txt"), "not committed");
  await server.client.deleteConversation(clean.id);
  await server.client.deleteConversation(changed.id);
  expect(existsSync(cleanFolder ?? "")).toBe(false);
  expect(existsSync(join(changedFolder ?? "", "work.txt"))).toBe(true);
});

// Each case is a name and a shell script that runs inside the worktree. The scripts leave work
// that a plain look at git's status can miss: untracked files are hidden by a setting, changed
// files are marked as unchanged or skipped, and a commit hangs on a detached HEAD. In the rebase
// case "break" becomes the first step, so the rebase stops while the change to old.txt is still in
// the autostash and the folder looks unchanged.
test.each([
  ["a new file", "git config status.showUntrackedFiles no; echo mine > new.txt"],
  [
    "a file that git takes for unchanged",
    "git config core.ignoreStat true; git reset --quiet --hard; echo mine > old.txt",
  ],
  ["a file that git was to skip", "git update-index --skip-worktree old.txt; echo mine > old.txt"],
  [
    "changes that git has put aside for a rebase",
    `git commit --quiet --allow-empty -m Second; echo mine > old.txt
     GIT_SEQUENCE_EDITOR="sed -i.bak 1ibreak" git rebase --quiet --interactive --autostash HEAD^`,
  ],
  [
    "a commit on no branch",
    "git switch --quiet --detach; git commit --quiet --allow-empty -m Mine",
  ],
])("keeps a worktree for %s that git would let go", async (_, work) => {
  const { server, repository, git } = await openRepository();
  await writeFile(join(repository, "old.txt"), "old");
  git("add", ".");
  git("commit", "--quiet", "-m", "First");
  // The scripts call git without the helper's options, so the identity has to be in the
  // repository's configuration, which its worktrees share.
  git("config", "user.name", "Test");
  git("config", "user.email", "test@example.com");
  const { id, workspace } = await server.start({
    workspace: { kind: "LocalWorkspace", working_dir: repository },
    worktree: true,
  });
  // With `-e` the shell stops at a command that fails and this call throws, so a script that did
  // not do its work cannot pass for a kept worktree.
  execFileSync("sh", ["-ec", work], { cwd: workspace.working_dir });
  await server.client.deleteConversation(id);
  expect(existsSync(workspace.working_dir)).toBe(true);
});

test("undoes at the next start what a server was making when it was killed", async () => {
  const { server, repository, git } = await openRepository();
  git("commit", "--quiet", "--allow-empty", "-m", "First");
  // Plays a start that was cut off: the worktree is made with its notes in this draft folder, and
  // no conversation is ever finished from it.
  const draft = join(server.directory, ".velquin/conversations/.starting-1");
  await mkdir(draft);
  const path = join(server.directory, ".velquin/worktrees/half");
  const signal = AbortSignal.timeout(60_000);
  await addWorktree(repository, { path, branch: "velquin/1", notes: draft, signal });
  // Makes sure that there is something to undo; otherwise the checks at the end would prove
  // nothing.
  expect(git("branch", "--list", "velquin/*")).not.toBe("");

  await openTestServer({ directory: server.directory });
  // The cleaning may still go on when the server answers, so the test waits for the draft to go.
  // The checks after it do not wait, and hold only if the draft is removed last.
  await eventually(() => expect(existsSync(draft)).toBe(false));
  expect(existsSync(path)).toBe(false);
  // The one line that remains is the repository itself.
  expect(git("worktree", "list").split("\n")).toHaveLength(1);
  expect(git("branch", "--list", "velquin/*")).toBe("");
});

test("starts in no folder that its commit links to elsewhere", async () => {
  const { server, repository, git } = await openRepository();
  const folder = join(repository, "folder");
  // The commit records a link that leads out of the repository. Afterwards a real folder takes its
  // place on disk, so the requested path looks harmless here, but in a worktree made from the
  // commit it is the link.
  await symlink(server.directory, folder);
  git("add", ".");
  git("commit", "--quiet", "-m", "A link");
  await rm(folder);
  await mkdir(folder);
  const start = server.start({
    workspace: { kind: "LocalWorkspace", working_dir: folder },
    worktree: true,
  });
  await expect(start).rejects.toMatchObject({ status: 403 });
  // The refusal must leave neither a worktree nor a branch behind.
  expect(git("worktree", "list").split("\n")).toHaveLength(1);
  expect(git("branch", "--list", "velquin/*")).toBe("");
});
