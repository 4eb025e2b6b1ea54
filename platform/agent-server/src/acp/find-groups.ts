import { execFile } from "node:child_process";
import { promisify } from "node:util";

/**
 * The process groups of a program and of all that it has started. Agents give each command a group of
 * its own, which would go on without them.
 */
export async function findGroups(pid: number): Promise<number[]> {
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
  return [...groups];
}
