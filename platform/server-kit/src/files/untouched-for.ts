import { lstatSync } from "node:fs";

/**
 * Whether a file has stood there for so long without being written to. One that isn't there has not. One
 * from the future has: it is of a time when the clock was wrong, and its owner would else never be gone.
 * Of a link it is the link that counts: who waits for one into the void would wait for ever.
 */
export function isUntouchedFor(path: string, ms: number): boolean {
  const written = lstatSync(path, { throwIfNoEntry: false })?.mtimeMs;
  return written !== undefined && Math.abs(Date.now() - written) > ms;
}
