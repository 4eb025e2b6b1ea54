/*
 * Dates a plain file and a link that leads nowhere to 1970, to now and to 2100. Only the one dated
 * now may count as a lock still held.
 */
import { lutimes, mkdtemp, rm, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { isUntouchedFor } from "./untouched-for.ts";

test("no lock counts for ever, whatever its date, and wherever it leads", async () => {
  const folder = await mkdtemp(join(tmpdir(), "locks-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  const [file, link] = [join(folder, "file"), join(folder, "link")];
  await writeFile(file, "");
  await symlink("nowhere", link);
  const dates = [new Date(0), new Date(), new Date("2100-01-01")];
  for (const path of [file, link]) {
    const counts = [];
    for (const date of dates) {
      // `lutimes` dates the link itself; `utimes` would follow it and fail, since "nowhere"
      // doesn't exist.
      await lutimes(path, date, date);
      counts.push(!isUntouchedFor(path, 10_000));
    }
    expect(counts).toEqual([false, true, false]);
  }
  // Even with a limit of 0, what has no date is not untouched.
  expect(isUntouchedFor(join(folder, "missing"), 0)).toBe(false);
});
