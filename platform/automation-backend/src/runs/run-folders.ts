import { mkdir, readdir, rm, stat, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { findObject, openGitPlace, runGit } from "../../../server-kit/src/programs/run-git.ts";
import { EVENT_FILE } from "./work.ts";

/** As long as the agent server keeps what scripts have printed. */
const KEPT_MS = 30 * 86_400_000;

type Kind = "agent" | "script";

/**
 * The folders in which runs take place. They lie among others, and outlive their automations, so each has
 * a note in a folder beside them.
 */
export function openRunFolders(workspaces: string) {
  const notes = join(workspaces, ".runs");
  const pathOf = (runId: string) => join(workspaces, runId);

  return {
    pathOf,

    /** Call it before the folder is made. */
    async note(runId: string, kind: Kind): Promise<void> {
      await mkdir(notes, { recursive: true });
      await writeFile(join(notes, `${runId}.${kind}`), "");
    },

    /** Removes the folders that nobody has used for long, but no work that is nowhere else. */
    async clear(isInUse: (runId: string, since: Date) => Promise<boolean>): Promise<void> {
      const since = new Date(Date.now() - KEPT_MS);
      for (const name of await readdir(notes).catch(() => [])) {
        const [runId = "", kind] = name.split(".");
        const note = join(notes, name);
        if ((await stat(note)).mtime > since || (await isInUse(runId, since))) continue;
        if (kind === "agent" && (await holdsWork(pathOf(runId)))) continue;
        await rm(pathOf(runId), { recursive: true, force: true });
        await rm(note);
      }
    },
  };
}

/** Whether more is there than what was cloned. */
async function holdsWork(folder: string): Promise<boolean> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  for (const entry of entries) {
    if (entry.name === EVENT_FILE) continue;
    if (!entry.isDirectory() || !(await isUnchanged(join(folder, entry.name)))) return true;
  }
  return false;
}

async function isUnchanged(clone: string): Promise<boolean> {
  try {
    const place = await openGitPlace(clone);
    const top = (await runGit(place, "rev-parse", "--show-toplevel")).toString().trim();
    if (top !== clone || (await findObject(place, "refs/stash"))) return false;
    const changes = await runGit(place, "status", "--porcelain", "--untracked-files=normal");
    const own = ["HEAD", "--branches", "--not", "--remotes", "--tags"];
    const commits = await runGit(place, "rev-list", "--max-count=1", ...own);
    return changes.length === 0 && commits.length === 0;
  } catch {
    return false;
  }
}
