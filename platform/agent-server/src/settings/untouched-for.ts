import { statSync } from "node:fs";

/**
 * Whether a file has stood there for so long without being written to. One that isn't there has not. One
 * from the future has: it is of a time when the clock was wrong, and its owner would else never be gone.
 */
export function isUntouchedFor(path: string, ms: number): boolean {
  const written = statSync(path, { throwIfNoEntry: false })?.mtimeMs;
  return written !== undefined && Math.abs(Date.now() - written) > ms;
}
