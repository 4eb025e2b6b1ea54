import type { GitChange } from "@velquin/agent-server-client";
import { findObject, type GitPlace, runGit } from "../../../server-kit/src/programs/run-git.ts";

type FileChange = GitChange & {
  /** Where a moved file lay before. */
  oldPath: string;
};

/**
 * Shows what the files hold, and runs nothing to do so: for a submodule with changes that are not
 * committed, git would work with the settings of that one.
 */
export const COMPARE = [
  "diff",
  "--no-ext-diff",
  "--no-textconv",
  "--ignore-submodules=dirty",
  "--submodule=short",
  "--find-renames",
];

const STATUSES: Record<string, GitChange["status"]> = { A: "ADDED", D: "DELETED", R: "MOVED" };

/** What has changed below the folder since the last commit, also files that git does not know yet. */
export async function workingTreeChanges(place: GitPlace): Promise<GitChange[]> {
  const tracked = await compare(place, ["--relative", await treeBefore(place, null)]);
  const untracked = await runGit(place, "ls-files", "--others", "--exclude-standard", "-z");
  const added = words(untracked)
    // A repository inside of this one is no change of it.
    .filter((path) => !path.endsWith("/"))
    .map((path): GitChange => ({ status: "ADDED", path }));
  return [...tracked.flatMap(asSent), ...added];
}

export async function commitChanges(place: GitPlace, commit: string): Promise<GitChange[]> {
  const changes = await compare(place, ["--relative", await treeBefore(place, commit), commit]);
  return changes.flatMap(asSent);
}

/** What a commit, or without one the working tree, is compared with. */
export async function treeBefore(place: GitPlace, commit: string | null): Promise<string> {
  const before = await findObject(place, commit ? `${commit}^` : "HEAD");
  if (before) return before;
  const emptyTree = await runGit(place, "hash-object", "-t", "tree", "/dev/null");
  return emptyTree.toString().trim();
}

export async function compare(place: GitPlace, trees: string[]): Promise<FileChange[]> {
  const names = await runGit(place, ...COMPARE, "--name-status", "-z", ...trees, "--");
  const output = words(names).values();
  const changes: FileChange[] = [];
  for (const code of output) {
    const oldPath = output.next().value ?? "";
    const path = code.startsWith("R") ? (output.next().value ?? "") : oldPath;
    changes.push({ status: STATUSES[code.charAt(0)] ?? "UPDATED", path, oldPath });
  }
  return changes;
}

/**
 * A moved file is sent as "old new". With a blank in one of the names nobody could tell them apart:
 * such a file counts as deleted and added.
 */
function asSent({ status, path, oldPath }: FileChange): GitChange[] {
  if (status !== "MOVED") return [{ status, path }];
  if (!/\s/.test(oldPath + path)) return [{ status, path: `${oldPath} ${path}` }];
  return [
    { status: "DELETED", path: oldPath },
    { status: "ADDED", path },
  ];
}

function words(output: Buffer): string[] {
  return output.toString().split("\0").slice(0, -1);
}
