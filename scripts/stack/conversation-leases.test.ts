/*
 * Covers the cleanup of leases with real folders on disk: each owner gets a conversation folder
 * with its own lease text, and the count returned is compared with the files that remain.
 */
import { mkdir, mkdtemp, readdir, rm, writeFile } from "node:fs/promises";
import { hostname, tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { releaseStaleConversationLeases } from "./conversation-leases.ts";

test("only leases without a living owner go", async () => {
  const folder = await mkdtemp(join(tmpdir(), "leases-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  // Linux hands out process ids up to 4194304 only, far below 2 ** 30, so this owner cannot be
  // running.
  const gone = 2 ** 30;
  const owners = {
    nameless: "{}",
    ended: JSON.stringify({ pid: gone, host: hostname() }),
    torn: '{"pid": ',
    running: JSON.stringify({ pid: process.pid, host: hostname() }),
    elsewhere: JSON.stringify({ pid: gone, host: "another-machine" }),
  };
  for (const [name, owner] of Object.entries(owners)) {
    await mkdir(join(folder, name));
    await writeFile(join(folder, name, "owner_lease.json"), owner);
  }
  await mkdir(join(folder, "free"));
  await writeFile(join(folder, "owner_lease.json"), "{}");

  // The three are nameless, ended and torn. The folder without a lease and the lease lying
  // directly in the parent folder fail to open and are not counted.
  expect(releaseStaleConversationLeases(folder)).toBe(3);
  const left = await readdir(folder, { recursive: true });
  expect(left.filter((path) => path.endsWith(".json")).toSorted()).toEqual([
    "elsewhere/owner_lease.json",
    "owner_lease.json",
    "running/owner_lease.json",
  ]);
  expect(releaseStaleConversationLeases(join(folder, "missing"))).toBe(0);
});
