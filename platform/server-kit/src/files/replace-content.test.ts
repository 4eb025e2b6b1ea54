/*
 * Checks that new content replaces the old without changing the mode or parting the names of a
 * file, and that a write that fails midway leaves the files as they were. Each test starts from a
 * fresh folder with one file.
 */
import { execFileSync } from "node:child_process";
import { chmod, link, mkdtemp, readdir, readFile, rm, stat, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { replaceContent } from "./replace-content.ts";

const OLD = "old\n".repeat(1000);
let folder: string;
let file: string;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), "replace-"));
  file = join(folder, "run.sh");
  await writeFile(file, OLD);
  await chmod(file, 0o751);
});
afterEach(() => rm(folder, { recursive: true }));

test.each([
  ["longer", `${OLD}new\n`],
  ["shorter", "new\n"],
])("other content, be it %s, leaves the mode and the other names of a file", async (_, content) => {
  const replace = () => replaceContent(file, Buffer.from(content), () => () => {});
  await replace();
  expect((await stat(file)).mode & 0o777).toBe(0o751);
  expect(await readFile(file, "utf8")).toBe(content);

  await writeFile(file, OLD);
  // A second name sends the content into the file itself instead of a draft beside it. Longer
  // content first writes its last 4 bytes at 4000; shorter content has the file cut to 4 at the
  // end.
  await link(file, join(folder, "same"));
  await replace();
  expect(await readFile(join(folder, "same"), "utf8")).toBe(content);
});

test("what doesn't fit on the disk changes nothing", async () => {
  await writeFile(join(folder, "linked.txt"), OLD);
  await link(join(folder, "linked.txt"), join(folder, "same"));
  // A limit for the size of files stands in for the end of the disk.
  const program = `import { replaceContent } from ${JSON.stringify(join(import.meta.dirname, "replace-content.ts"))};
    for (const name of ["run.sh", "linked.txt", "new.txt"]) {
      await replaceContent(name, Buffer.alloc(1e6, "x"), () => () => {}).catch(({ code }) => console.log(code));
    }`;
  // An ignored signal stays ignored across `exec`, so a write past the limit fails with EFBIG
  // instead of killing Node.
  const limited = `trap "" XFSZ; ulimit -f 100; exec "$@"`;
  const run = [process.execPath, "--import", import.meta.resolve("tsx"), "--input-type=module"];
  const output = execFileSync("sh", ["-c", limited, "sh", ...run, "--eval", program], {
    cwd: folder,
    encoding: "utf8",
  });
  expect(output).toBe("EFBIG\n".repeat(3));
  // Neither a draft nor the new file is left behind.
  expect(await readdir(folder)).toEqual(["linked.txt", "run.sh", "same"]);
  for (const name of ["run.sh", "same"]) {
    expect(await readFile(join(folder, name), "utf8")).toBe(OLD);
  }
});
