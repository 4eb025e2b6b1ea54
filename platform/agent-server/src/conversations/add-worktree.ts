import { existsSync } from "node:fs";
import { mkdir } from "node:fs/promises";
import { join } from "node:path";
import { runCommand } from "../agent/run-command.ts";
import { ApiError } from "../http/route.ts";
import { walkInside } from "../workspace/inside-folder.ts";
import { findObject, type GitPlace, openGitPlace, runGit } from "../workspace/run-git.ts";

type Options = {
  path: string;
  branch: string;
  signal: AbortSignal;
  base?: "default_branch" | "head" | "ref";
  ref?: string;
};

/** Where a repository has its default branch, the newest state first. */
const DEFAULT_BRANCHES = ["origin/HEAD", "origin/main", "origin/master", "main", "master", "HEAD"];
const FETCH_MS = 60_000;

export type Worktree = { repository: string; path: string };

/**
 * Cuts a worktree from the repository of `directory`. The working directory is the folder in it that
 * `directory` is in the repository.
 */
export async function addWorktree(
  directory: string,
  { path, branch, signal, base = "default_branch", ref = "" }: Options,
): Promise<{ workingDirectory: string; worktree: Worktree }> {
  const place = await openGitPlace(directory, { mayFetch: true });
  const repository = await git(place, "rev-parse", "--show-toplevel");
  if (!(await findObject(place, "HEAD^{commit}"))) {
    throw new ApiError(400, `${repository} has no commit yet from which a worktree could be cut.`);
  }
  // Without a network, or a login, the state of the last fetch has to do.
  await runCommand({
    command: "git fetch --all --quiet --no-recurse-submodules --no-auto-maintenance",
    cwd: directory,
    env: place.environment,
    timeoutMs: FETCH_MS,
    signal,
    maxOutputBytes: 1000,
  });
  const names = { default_branch: DEFAULT_BRANCHES, head: ["HEAD"], ref: [ref, `origin/${ref}`] }[
    base
  ];
  const commit = await findFirst(place, names);
  if (!commit) throw new ApiError(400, `${repository} has no "${ref}" to cut a worktree from.`);
  const add = ["worktree", "add", "--quiet", "--no-track", "--no-checkout", "-b", branch];
  await git(place, ...add, path, commit);
  const worktree = { repository, path };
  try {
    // Settings may hold for this branch or folder only, so that they can be told only now.
    await git(await openGitPlace(path, { mayFetch: true }), "reset", "--quiet", "--hard");
    const prefix = await git(place, "rev-parse", "--show-prefix");
    // The folder may be younger than the commit; or a link there, which could lead anywhere.
    const create = (folder: string) => mkdir(folder, { recursive: true });
    await walkInside(path, prefix, create, { create: true });
    return { workingDirectory: join(path, prefix), worktree };
  } catch (error) {
    // Nobody has worked there yet, and half of its files may have filled the disk.
    await runGit(place, "worktree", "remove", "--force", path).catch(() => {});
    await runGit(place, "branch", "--quiet", "-D", branch).catch(() => {});
    throw error;
  }
}

/** Its branch stays, and so does a worktree with changes that are not committed. */
export async function removeWorktree({ repository, path }: Worktree): Promise<void> {
  // Git looks for changes in the worktree, with the settings that hold there.
  await openGitPlace(existsSync(path) ? path : repository)
    .then((place) => runGit({ ...place, directory: repository }, "worktree", "remove", path))
    .catch(() => {});
}

async function findFirst(place: GitPlace, names: string[]): Promise<string | null> {
  for (const name of names) {
    // A name that begins with a hyphen would be an option.
    const commit = /^[^-]/.test(name) && (await findObject(place, `${name}^{commit}`));
    if (commit) return commit;
  }
  return null;
}

/** What git refuses here is for the user to mend. */
async function git(place: GitPlace, ...args: string[]): Promise<string> {
  try {
    return (await runGit(place, ...args)).toString().trim();
  } catch (error) {
    throw new ApiError(400, error instanceof Error ? error.message : String(error));
  }
}
