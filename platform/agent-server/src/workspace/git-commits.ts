/*
 * Reads the history of a repository with a single call of git log and cuts the output into
 * commits. A repository without any commit gives an empty list.
 */
import type { GitCommits } from "@velquin/agent-server-client";
import { findObject, type GitPlace, runGit } from "../../../server-kit/src/programs/run-git.ts";

const FIELDS = ["%H", "%h", "%s", "%an", "%cI"];

/** The latest commits, newest first. */
export async function readGitCommits(place: GitPlace, limit: number): Promise<GitCommits> {
  if (!(await findObject(place, "HEAD"))) return { commits: [], has_more: false };
  const format = `--format=${FIELDS.join("%x00")}`;
  // One commit more than wanted tells whether others follow: for a limit of 2 git is asked for 3.
  const output = await runGit(place, "log", "-z", `--max-count=${limit + 1}`, format);
  const values = output.toString().split("\0").values();
  const next = () => values.next().value ?? "";

  const commits: GitCommits["commits"] = [];
  // Each commit is five values in the order of FIELDS. A subject may be empty but a hash is not,
  // so an empty hash marks the end.
  for (let sha = next(); sha !== ""; sha = next()) {
    const [short_sha, subject, author, committed] = [next(), next(), next(), next()];
    // Git gives the committer's date with its own offset; this turns it into UTC.
    const timestamp = new Date(committed).toISOString();
    commits.push({ sha, short_sha, subject, author, timestamp });
  }
  return { commits: commits.slice(0, limit), has_more: commits.length > limit };
}
