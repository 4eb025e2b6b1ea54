import { rmSync } from "node:fs";
import { hasCode } from "../has-code.ts";
import { writeFileSync } from "./patient-files.ts";
import { isUntouchedFor } from "./untouched-for.ts";

/** Whoever has held a lock for longer has died over it. */
const LONGEST_WORK_MS = 2000;

/** Lets one process at a time work on a file, which takes it some milliseconds at most. */
export function withLock<Result>(path: string, work: () => Result): Result {
  const lock = `${path}.lock`;
  takeLock(lock);
  try {
    return work();
  } finally {
    rmSync(lock, { force: true });
  }
}

/** Creates the file that is the lock, once it isn't there any more. */
function takeLock(lock: string): void {
  for (;;) {
    try {
      return writeFileSync(lock, "", { flag: "wx", mode: 0o600 });
    } catch (error) {
      if (!hasCode(error, "EEXIST")) throw error;
    }
    if (isUntouchedFor(lock, LONGEST_WORK_MS)) rmSync(lock, { force: true });
    else Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 5);
  }
}
