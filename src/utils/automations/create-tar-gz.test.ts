/*
 * Packs three members and has the system's tar extract and list them, so that the headers are
 * checked by a reader independent of this code. A name over the limit must be refused.
 */
import { execFileSync } from "node:child_process";
import { expect, test } from "vitest";
import { createTarGz } from "./create-tar-gz.ts";

test("any tar reads the archive, with its sizes and permissions", async () => {
  const archive = await createTarGz([
    { name: "main.py", content: "print(1)\n" },
    { name: "empty", content: "" },
    { name: `${"é".repeat(20)}/setup.sh`, content: "x".repeat(512), mode: 0o755 },
  ]);
  const read = (...flags: string[]) =>
    execFileSync("tar", flags, { input: archive, encoding: "utf8", env: { LC_ALL: "C.UTF-8" } });
  expect(read("-xzO", "main.py")).toBe("print(1)\n");
  const lines = read("-tzv")
    .trim()
    .split("\n")
    .map((line) => line.split(/\s+/));
  expect(lines.map(([mode, , size]) => [mode, size])).toEqual([
    ["-rw-r--r--", "9"],
    ["-rw-r--r--", "0"],
    ["-rwxr-xr-x", "512"],
  ]);
  // 51 letters of two bytes each make 102 bytes: the limit counts bytes, not characters.
  await expect(createTarGz([{ name: "é".repeat(51), content: "" }])).rejects.toThrow("too long");
});
