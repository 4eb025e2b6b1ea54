import { existsSync } from "node:fs";
import { mkdir } from "node:fs/promises";
import { join } from "node:path";
import { runCommand } from "../agent/run-command.ts";
import { ApiError } from "../http/route.ts";
import { walkInside } from "../workspace/inside-folder.ts";
import {
  findObject,
  type GitPlace,
  isOutsideRepository,
  openGitPlace,
  runGit,
} from "../workspace/run-git.ts";

type Options = {
  path: string;
  branch: string;
  signal: AbortSignal;
  base?: "default_branch" | "head" | "ref";
  ref?: string;
};

/** Where a repository has its default branch, the newest state first. */
const DEFAULT_BRANCHES = ["origin/HEAD", "origin/main", "origin/master", "main", "master", "HEAD"];
/** The user waits for it, also where the host can't be reached. */
const FETCH_MS = 10_000;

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
  if (base !== "head") await fetchNews(place, ref, signal);
  const names = { default_branch: DEFAULT_BRANCHES, head: ["HEAD"], ref: [ref, `origin/${ref}`] }[
    base
  ];
  const commit = await findFirst(place, names);
  if (!commit) throw new ApiError(400, `${repository} has no "${ref}" to cut a worktree from.`);
  await git(place, "worktree", "add", "--quiet", "--detach", "--no-checkout", path, commit);
  try {
    // Settings may hold for this folder only, so that they can be told only now.
    const inside = await openGitPlace(path, { mayFetch: true });
    await git(inside, "reset", "--quiet", "--hard");
    const prefix = await git(place, "rev-parse", "--show-prefix");
    // The folder may be younger than the commit; or a link there, which could lead anywhere.
    const create = (folder: string) => mkdir(folder, { recursive: true });
    await walkInside(path, prefix, create, { create: true });
    // Last, since a branch that a failed start left behind would stop the next attempt.
    await git(inside, "switch", "--quiet", "--create", branch);
    return { workingDirectory: join(path, prefix), worktree: { repository, path } };
  } catch (error) {
    // Nobody has worked there yet, and half of its files may have filled the disk.
    await runGit(place, "worktree", "remove", "--force", path).catch(() => {});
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

/** Without a network, or a login, the state of the last fetch has to do. */
async function fetchNews(place: GitPlace, ref: string, signal: AbortSignal): Promise<void> {
  const remotes = (await git(place, "remote")).split("\n");
  const remote = remotes.find((name) => name && ref.startsWith(`${name}/`)) ?? "origin";
  // What is no remote would be taken for a folder.
  if (!remotes.includes(remote)) return;
  await runCommand({
    command: `git fetch --quiet --no-recurse-submodules --no-auto-maintenance -- "$REMOTE"`,
    cwd: place.directory,
    env: { ...place.environment, REMOTE: remote },
    timeoutMs: FETCH_MS,
    signal,
    maxOutputBytes: 1000,
  });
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
    // The name of a folder may end in a blank.
    return (await runGit(place, ...args)).toString().replace(/\n$/, "");
  } catch (error) {
    if (isOutsideRepository(error)) {
      const reason = "is no git repository, so no worktree can be cut from it.";
      throw new ApiError(400, `${place.directory} ${reason}`);
    }
    throw new ApiError(400, error instanceof Error ? error.message : String(error));
  }
}
