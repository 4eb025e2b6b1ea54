/*
 * Checks who gets a folder when its lease names another server, can't be read, or is wanted by
 * several at once. The first test writes leases by hand and sets their age through the time of the
 * file, which is what a renewal moves. The last one runs real processes, since the lock has to
 * hold between them.
 */
import { execFile } from "node:child_process";
import { mkdir, mkdtemp, rm, utimes, writeFile } from "node:fs/promises";
import { hostname, tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { expect, test } from "vitest";
import { openOwnerLeases } from "./owner-leases.ts";

const here = hostname();
/**
 * Above the highest process number on Linux, 2 ** 22, so a signal to it finds nobody.
 */
const NEVER_A_PROCESS = 2 ** 30;

// The number is the age of the lease in seconds, against the 45 for which it counts: 46 is too
// old, and -3600 puts the last renewal an hour into the future. The parent process is still alive,
// so its lease holds.
test.each([
  ["a server on another machine", { host: "elsewhere" }, 0, false],
  ["a server that has not renewed it for long", { host: "elsewhere" }, 46, true],
  ["a server that wrote it when the clock was wrong", { host: "elsewhere" }, -3600, true],
  ["a server that runs here", { host: here, pid: process.ppid }, 0, false],
  ["a server that has died here", { host: here, pid: NEVER_A_PROCESS }, 0, true],
  ["the last server in the same container", { host: here, pid: process.pid }, 0, true],
])("the lease of %s", async (_, owner, secondsAgo, isFree) => {
  const folder = await mkdtemp(join(tmpdir(), "lease-"));
  try {
    const path = join(folder, "owner_lease.json");
    await writeFile(path, JSON.stringify({ owner_instance_id: "other", ...owner }));
    const renewed = Date.now() / 1000 - secondsAgo;
    await utimes(path, renewed, renewed);
    const leases = openOwnerLeases();
    expect(leases.take(folder)).toBe(isFree);
    // Renewing claims the folder as taking does: a lease just taken is only touched, and a refused
    // one is refused again.
    expect(leases.renew(folder)).toBe(isFree);
  } finally {
    await rm(folder, { recursive: true });
  }
});

test("a server keeps a conversation whose lease can't be read for a while", async () => {
  const folder = await mkdtemp(join(tmpdir(), "lease-"));
  try {
    const path = join(folder, "owner_lease.json");
    const leases = openOwnerLeases();
    // The second time as it does once it has lost sight of the conversation.
    expect([leases.take(folder), leases.take(folder)]).toEqual([true, true]);
    await rm(path);
    // Reading a folder fails with an error that means neither a missing nor a broken lease, so
    // renewal goes by whether the conversation's folder still exists.
    await mkdir(path);
    expect(leases.renew(folder)).toBe(true);
  } finally {
    await rm(folder, { recursive: true });
  }
});

test("of servers that start together, one takes each abandoned conversation", async () => {
  const directory = await mkdtemp(join(tmpdir(), "leases-"));
  try {
    const folders = Array.from({ length: 300 }, (_, index) => join(directory, String(index)));
    for (const folder of folders) {
      await mkdir(folder);
      const lease = { owner_instance_id: "other", host: here, pid: NEVER_A_PROCESS };
      await writeFile(join(folder, "owner_lease.json"), JSON.stringify(lease));
    }
    // A lease of a process that is gone counts as abandoned, so they also wait for each other's end.
    const program = `
      import { readdirSync, writeFileSync } from "node:fs";
      import { openOwnerLeases } from ${JSON.stringify(import.meta.resolve("./owner-leases.ts"))};
      const leases = openOwnerLeases();
      const meet = (place) => {
        writeFileSync(${JSON.stringify(directory)} + "/" + place + process.pid, "");
        while (readdirSync(${JSON.stringify(directory)}).filter((name) => name.startsWith(place)).length < 3);
      };
      meet("start");
      const taken = ${JSON.stringify(folders)}.filter((folder) => leases.take(folder));
      meet("end");
      console.log(taken.join("\\n"));`;
    const servers = Array.from({ length: 3 }, () =>
      promisify(execFile)(process.execPath, [
        "--import",
        import.meta.resolve("tsx"),
        "--input-type=module",
        "--eval",
        program,
      ]),
    );
    const taken = (await Promise.all(servers)).flatMap(({ stdout }) => stdout.match(/.+/g) ?? []);
    // Equal only if no folder was taken twice or left over.
    expect(taken.sort()).toEqual(folders.sort());
  } finally {
    await rm(directory, { recursive: true });
  }
});
