/*
 * Gives tests a real Git repository to fetch from, to which they can add commits later.
 */
import { execFileSync } from "node:child_process";
import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";

/** Makes a repository on this machine. Returns what commits files there, by their paths. */
export function openRepository(folder: string): (files: Record<string, string>) => void {
  // The name and address come with each call, so commits work on a machine where git has no user
  // set.
  const git = (...args: string[]) =>
    execFileSync("git", ["-c", "user.name=a", "-c", "user.email=a@b.example", ...args], {
      cwd: folder,
    });
  mkdirSync(folder, { recursive: true });
  // Names the branch, whatever the machine's default is, as tests ask for "main".
  git("init", "--quiet", "--initial-branch=main");
  return (files) => {
    for (const [path, text] of Object.entries(files)) {
      mkdirSync(dirname(join(folder, path)), { recursive: true });
      writeFileSync(join(folder, path), text);
    }
    git("add", "--all");
    // Git refuses an empty commit and execFileSync then throws, so each call has to change
    // something.
    git("commit", "--quiet", "--message=Next");
  };
}
