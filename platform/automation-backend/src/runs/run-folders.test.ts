/*
 * Builds one run folder for each case, each with a clone of a small local repository, then clears
 * once and compares the names that are left. The cases differ in the age of the note, the kind of
 * run, and what was added after cloning.
 */
import { execFileSync } from "node:child_process";
import { mkdir, mkdtemp, readdir, rm, utimes, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { openRunFolders } from "./run-folders.ts";

test("old folders go, but no work that is nowhere else", async () => {
  const workspaces = await mkdtemp(join(tmpdir(), "folders-"));
  onTestFinished(() => rm(workspaces, { recursive: true }));
  const folders = openRunFolders(workspaces);
  const git = (cwd: string, ...args: string[]) =>
    execFileSync("git", ["-c", "user.name=A", "-c", "user.email=a@b.c", ...args], { cwd });
  const origin = join(workspaces, "origin");
  await mkdir(origin);
  git(origin, "init", "-q");
  // Clones need a commit for HEAD to name, as the search for unpushed commits starts there.
  git(origin, "commit", "-q", "--allow-empty", "-m", "First");

  const add = async (id: string, kind: "agent" | "script", daysAgo: number) => {
    await folders.note(id, kind);
    const time = new Date(Date.now() - daysAgo * 86_400_000);
    // Age is read from the note, not from the folder, so the note is what gets an older time.
    await utimes(join(workspaces, ".runs", `${id}.${kind}`), time, time);
    const clone = join(folders.pathOf(id), "tools");
    await mkdir(folders.pathOf(id));
    git(workspaces, "clone", "-q", origin, clone);
    return clone;
  };
  // Notes are kept for 30 days: 29 is just within, 31 just past.
  await add("recent", "agent", 29);
  await add("clean", "agent", 31);
  await add("used", "agent", 31);
  await add("script", "script", 31);
  await writeFile(join(await add("changed", "agent", 31), "new.txt"), "");
  git(await add("committed", "agent", 31), "commit", "-q", "--allow-empty", "-m", "Second");
  // One level above the clone, so a loose file in the run's folder itself.
  await writeFile(join(await add("reported", "agent", 31), "..", "report.md"), "");

  await folders.clear(async (id) => id === "used");
  // Only "clean" and "script" are gone. "origin" has no note, so clearing never considers it.
  const left = ["changed", "committed", "origin", "recent", "reported", "used"];
  expect((await readdir(workspaces)).sort()).toEqual([".runs", ...left]);
});
