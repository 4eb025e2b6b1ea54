import { existsSync } from "node:fs";
import { mkdir, readFile, rm } from "node:fs/promises";
import { dirname, join } from "node:path";
import { walkInside } from "../../../server-kit/src/files/inside-folder.ts";
import { writeFileSync } from "../../../server-kit/src/files/patient-files.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { runCommand } from "../../../server-kit/src/programs/run-command.ts";
import {
  findObject,
  type GitPlace,
  isOutsideRepository,
  openGitPlace,
  runGit,
} from "../../../server-kit/src/programs/run-git.ts";

type Options = {
  path: string;
  branch: string;
  signal: AbortSignal;
  /** A folder that gets a note of what is about to be made, by which it can be undone after a crash. */
  notes: string;
  base?: "default_branch" | "head" | "ref";
  /** With the base "ref". Empty for the default branch. */
  ref?: string;
};

/** Where a repository has its default branch, the newest state first. */
const DEFAULT_BRANCHES = ["origin/HEAD", "origin/main", "origin/master", "main", "master", "HEAD"];
/** The user waits for it, also where the host can't be reached. */
const FETCH_MS = 10_000;

export type Worktree = { repository: string; path: string };

/** The note. Once somebody works in the worktree, it must be gone, or lie where nobody goes by it. */
export const NEW_WORKTREE_FILE = "new-worktree.json";
type NewWorktree = Worktree & { branch: string; commit: string };

/**
 * Cuts a worktree from the repository of `directory`. The working directory is the folder in it that
 * `directory` is in the repository.
 */
export async function addWorktree(
  directory: string,
  { path, branch, signal, notes, base = "default_branch", ref = "" }: Options,
): Promise<{ workingDirectory: string; worktree: Worktree }> {
  const place = await openGitPlace(directory, { mayFetch: true });
  const repository = await git(place, "rev-parse", "--show-toplevel");
  if (!(await findObject(place, "HEAD^{commit}"))) {
    throw new ApiError(400, `${repository} has no commit yet from which a worktree could be cut.`);
  }
  if (base !== "head") await fetchNews(place, ref, signal);
  const names = {
    default_branch: DEFAULT_BRANCHES,
    head: ["HEAD"],
    ref: ref ? [ref, `origin/${ref}`] : DEFAULT_BRANCHES,
  }[base];
  const commit = await findFirst(place, names);
  if (!commit) throw new ApiError(400, `${repository} has no "${ref}" to cut a worktree from.`);
  // It would be taken for a part of this attempt when that is undone.
  if (await findObject(place, `refs/heads/${branch}`)) {
    throw new ApiError(409, `${repository} has a branch ${branch} already.`);
  }
  const worktree: NewWorktree = { repository, path, branch, commit };
  writeFileSync(join(notes, NEW_WORKTREE_FILE), JSON.stringify(worktree), { mode: 0o600 });
  try {
    await git(place, "worktree", "add", "--quiet", "--detach", "--no-checkout", path, commit);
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
    // Half of its files may have filled the disk.
    await undo(worktree);
    throw error;
  }
}

/**
 * Undoes what is noted in a folder, however much of it was made. Whoever writes a note of his own must
 * not have more deleted than one of the `worktrees`.
 */
export async function undoWorktree(notes: string, worktrees: string): Promise<void> {
  const note: NewWorktree | null = await readFile(join(notes, NEW_WORKTREE_FILE), "utf8")
    .then((text) => JSON.parse(text))
    // When there is only half a note, nothing was made yet.
    .catch(() => null);
  if (note && dirname(note.path) === worktrees) await undo(note);
}

async function undo({ repository, path, branch, commit }: NewWorktree): Promise<void> {
  const place = await openGitPlace(repository).catch(() => null);
  const tryGit = async (...args: string[]) => place && runGit(place, ...args).catch(() => null);
  // Git locks one that it is still making, which takes the second "--force".
  await tryGit("worktree", "remove", "--force", "--force", path);
  await rm(path, { recursive: true, force: true, maxRetries: 5 });
  // One of that name that was there before, and holds work, stands at another commit.
  await tryGit("update-ref", "-d", `refs/heads/${branch}`, commit);
}

/** Where git keeps what it has put aside for a rebase or a merge that is not finished. */
const PUT_ASIDE = ["rebase-merge", "rebase-apply", "MERGE_AUTOSTASH"];

/**
 * Its branch stays, and so does the whole worktree when more than ignored files would be lost with it.
 * What the repository tells git to overlook counts, too.
 */
export async function removeWorktree({ repository, path }: Worktree): Promise<void> {
  try {
    const isThere = existsSync(path);
    // Git looks for changes in the worktree, with the settings that hold there.
    const place = await openGitPlace(isThere ? path : repository);
    if (isThere) {
      // Fails when it finds changes in files that git was to take for unchanged.
      await runGit(place, "update-index", "-q", "--really-refresh").catch(() => {});
      const onNoBranch = ["HEAD", "--not", "--branches", "--tags", "--remotes"];
      const commits = await runGit(place, "rev-list", "--max-count=1", ...onNoBranch);
      if (commits.length > 0) return;
      const state = await git(place, "rev-parse", "--absolute-git-dir");
      if (PUT_ASIDE.some((name) => existsSync(join(state, name)))) return;
    }
    // With the second one git looks again at files that it was to skip, and that are there all the same.
    const showAll = ["-c", "status.showUntrackedFiles=normal", "-c", "core.sparseCheckout=true"];
    await runGit({ ...place, directory: repository }, ...showAll, "worktree", "remove", path);
  } catch {
    // Git has found changes, or the repository is gone.
  }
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
