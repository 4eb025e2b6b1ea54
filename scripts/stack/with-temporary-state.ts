import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll } from "vitest";

/** For tests: keeps what the launcher logs out of the user's own state directory. */
export function withTemporaryState(): void {
  let directory = "";
  beforeAll(async () => {
    directory = await mkdtemp(join(tmpdir(), "tavrel-state-"));
    process.env.VQ_TAVREL_SAFE_STATE_DIR = directory;
  });
  afterAll(() => rm(directory, { recursive: true, force: true }));
}
