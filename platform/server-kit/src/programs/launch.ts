import type { ChildProcess } from "node:child_process";
import { once } from "node:events";
import { onceFilesAreFree } from "../files/patient-files.ts";

/** Gives a process that runs. Who listens to it at once misses nothing. */
export const launch = <Child extends ChildProcess>(
  spawn: () => Child,
): Promise<Child & { readonly pid: number }> =>
  onceFilesAreFree(async () => {
    const child = spawn();
    if (child.pid === undefined) {
      const [error] = (await once(child, "error")) as [Error];
      throw error;
    }
    return child as Child & { readonly pid: number };
  });
