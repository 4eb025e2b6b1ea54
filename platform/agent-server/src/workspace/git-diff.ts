/*
 * Puts together both sides of one file's comparison and the diff between them. The file's
 * repository is found first, then the tree to compare with, then the text of each side. The old
 * side comes from git's objects, the new one from a commit or from the disk. If either side is no
 * text, both are sent as null.
 */
import type { GitDiff } from "@velquin/agent-server-client";
import { existsSync } from "node:fs";
import { lstat } from "node:fs/promises";
import { dirname, join, relative, sep } from "node:path";
import { decodeText } from "../../../server-kit/src/files/decode-text.ts";
import { readInside } from "../../../server-kit/src/files/inside-folder.ts";
import { isBinary } from "../../../server-kit/src/http/media-type.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { COMPARE, compare, treeBefore } from "./git-changes.ts";
import {
  findCommit,
  type GitPlace,
  isDisguisedFolder,
  openGitPlace,
  runGit,
} from "../../../server-kit/src/programs/run-git.ts";

/** Beyond this no editor in a browser shows a comparison. */
const MAX_TEXT_BYTES = 5_000_000;

/** One side of the comparison: "none" when the file is not there, "no text" when it is no text. */
type Side = { text: string } | "none" | "no text";

/** How a file was changed by a commit, or without one since the last commit. */
export async function readGitDiff(file: string, commitId: string | null): Promise<GitDiff> {
  const { root, path } = await findInRepository(file, dirname(file));

  // Null and an empty id both mean the working tree.
  const commit = commitId && (await findCommit(root, commitId));
  const before = await treeBefore(root, commit);
  const trees = commit ? [before, commit] : [before];
  let oldPath = path;
  let original = await committedSide(root, before, path);
  // Only a file that is missing in the old tree can have been moved here, so the comparison of the
  // whole repository is spared for the others.
  if (original === "none") {
    const change = (await compare(root, trees)).find((entry) => entry.path === path);
    oldPath = change?.oldPath ?? path;
    if (oldPath !== path) original = await committedSide(root, before, oldPath);
  }
  const modified = await (commit
    ? committedSide(root, commit, path)
    : fileSide(root.directory, path));
  if (original === "none" && modified === "none")
    throw new ApiError(404, `${file} does not exist.`);
  if (original === "no text" || modified === "no text") return { original: null, modified: null };

  // Both names are needed after a move: with the new one alone git would see an added file and not
  // a rename.
  const diff = await runGit(root, ...COMPARE, "--no-color", ...trees, "--", oldPath, path);
  return {
    original: original === "none" ? "" : original.text,
    modified: modified === "none" ? "" : modified.text,
    // Of a file that git does not know yet there is none.
    ...(diff.length > 0 && { diff: decodeText(diff) }),
  };
}

/** Where the nearest repository lies, and what the file is called in it. */
async function findInRepository(
  file: string,
  folder: string,
): Promise<{ root: GitPlace; path: string }> {
  const outer = dirname(folder);
  // The folder may have been deleted along with the file. The climb ends at the root at the
  // latest, which exists.
  if (!existsSync(folder)) return findInRepository(file, outer);
  const place = await openGitPlace(folder);
  try {
    const found = await runGit(place, "rev-parse", "--show-toplevel", "--show-prefix");
    // The first line is the top folder, the second the way from there to the folder, such as
    // "src/", or empty at the top.
    const [directory = "", prefix = ""] = found.toString().split("\n");
    // With the prefix "src/", a file "gone/a.ts" below the folder becomes "src/gone/a.ts". Git
    // separates with "/" on every platform.
    const path = prefix + relative(folder, file).replaceAll(sep, "/");
    // The path counts from the top of the repository, so later calls of git must run there too.
    return { root: { ...place, directory }, path };
  } catch (error) {
    // At the root dirname returns the same folder. Without the second condition this would go
    // round without end.
    if (isDisguisedFolder(error) && outer !== folder) return findInRepository(file, outer);
    throw error;
  }
}

async function committedSide(root: GitPlace, tree: string, path: string): Promise<Side> {
  const entry = (await runGit(root, "ls-tree", "--long", "-z", tree, "--", path)).toString();
  // An entry reads like "100644 blob <id> 12", then a tab and the name. Only a blob has a size;
  // others show "-".
  const [, type, id, size] = /^\d+ (\w+) (\w+) +(\d+|-)\t/.exec(entry) ?? [];
  if (!type || !id) return "none";
  // A folder or a submodule is there but has no text, which differs from "none".
  if (type !== "blob" || Number(size) > MAX_TEXT_BYTES) return "no text";
  return asSide(await runGit(root, "cat-file", "blob", id));
}

async function fileSide(root: string, path: string): Promise<Side> {
  // lstat does not follow a link, so a link fails the isFile() check below and counts as no text.
  const found = await lstat(join(root, path)).catch(() => null);
  if (!found) return "none";
  if (!found.isFile() || found.size > MAX_TEXT_BYTES) return "no text";
  return asSide(await readInside(root, path, MAX_TEXT_BYTES));
}

function asSide(content: Buffer): Side {
  return isBinary(content) ? "no text" : { text: decodeText(content) };
}
