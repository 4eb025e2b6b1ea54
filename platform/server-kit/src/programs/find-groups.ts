import { execFile } from "node:child_process";
import { readdir, readFile } from "node:fs/promises";
import { promisify } from "node:util";
import { PROGRAM_MARK } from "./end-with-server.ts";

/**
 * The process groups of a program and of all that it has started. Some give each command a group of
 * its own, which would go on without them. Those whose parent has ended are told by their mark.
 */
export async function findGroups(pid: number, mark: string): Promise<number[]> {
  if (process.platform === "win32") return [pid];
  const list = ["-A", "-o", "pid=,ppid=,pgid="];
  // A system without this program still lets go of the first group.
  const { stdout } = await promisify(execFile)("ps", list).catch(() => ({ stdout: "" }));
  const processes = stdout.split("\n").map((line) => line.trim().split(/\s+/).map(Number));
  const family = new Set([pid]);
  const groups = new Set([pid]);
  for (const member of family) {
    for (const [child = 0, parent, group] of processes) {
      if (parent !== member) continue;
      family.add(child);
      // Only its leader tells for sure that a group is none of ours.
      if (group === child) groups.add(child);
    }
  }
  const marked = await findMarked(mark);
  for (const [member = 0, , group] of processes) {
    if (group && marked.includes(member)) groups.add(group);
  }
  return [...groups];
}

/** Only Linux shows what a process was started with. Elsewhere none is found. */
async function findMarked(mark: string): Promise<number[]> {
  const entries = await readdir("/proc").catch(() => []);
  const found = entries.filter(Number).map(async (entry) => {
    const environment = await readFile(`/proc/${entry}/environ`, "latin1").catch(() => "");
    return environment.includes(`${PROGRAM_MARK}=${mark}`) ? [Number(entry)] : [];
  });
  return (await Promise.all(found)).flat();
}
