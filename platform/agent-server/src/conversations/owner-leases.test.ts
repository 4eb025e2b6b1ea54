/*
 * Writes lease files of another owner and checks which of them a new server may have. `renew` must
 * agree with `take`, because it falls back to taking when the lease isn't its own.
 */
import { mkdtemp, rm, utimes, writeFile } from "node:fs/promises";
import { hostname, tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { openOwnerLeases } from "./owner-leases.ts";

const here = hostname();
/**
 * Far above 4,194,304, the highest limit for process numbers on Linux.
 */
const NEVER_A_PROCESS = 2 ** 30;

// 46 seconds is just past the 45 for which a lease counts. The parent process is one that surely
// runs.
test.each([
  ["a server on another machine", { host: "elsewhere" }, 0, false],
  ["a server that has not renewed it for long", { host: "elsewhere" }, 46, true],
  ["a server that runs here", { host: here, pid: process.ppid }, 0, false],
  ["a server that has died here", { host: here, pid: NEVER_A_PROCESS }, 0, true],
  ["the last server in the same container", { host: here, pid: process.pid }, 0, true],
])("the lease of %s", async (_, owner, secondsAgo, isFree) => {
  const folder = await mkdtemp(join(tmpdir(), "lease-"));
  try {
    const path = join(folder, "owner_lease.json");
    await writeFile(path, JSON.stringify({ owner_instance_id: "other", ...owner }));
    const renewed = Date.now() / 1000 - secondsAgo;
    // A lease's age is read from the file's modification time, which `utimes` takes in seconds.
    await utimes(path, renewed, renewed);
    const leases = openOwnerLeases();
    expect(leases.take(folder)).toBe(isFree);
    expect(leases.renew(folder)).toBe(isFree);
  } finally {
    await rm(folder, { recursive: true });
  }
});
