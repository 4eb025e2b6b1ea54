import { renameSync, rmSync, writeFileSync } from "node:fs";

/** Replaces a file in one step: a full disk or a sudden end leaves the old one, never half of the new. */
export function replaceFile(path: string, content: string): void {
  const draft = `${path}.${process.pid}.tmp`;
  try {
    writeFileSync(draft, content);
    renameSync(draft, path);
  } finally {
    rmSync(draft, { force: true });
  }
}
