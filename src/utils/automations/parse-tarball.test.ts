/*
 * Reads an archive made by the system's tar, plain and gzipped, then copies of it with spoiled
 * header bytes or too tight a limit. The archive is built once for all the tests, so cases that
 * alter it work on a copy.
 */
import { execFileSync } from "node:child_process";
import { mkdir, mkdtemp, rm, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import { beforeAll, expect, test } from "vitest";
import { parseTarball } from "./parse-tarball.ts";

/**
 * The two files hold 12 and 4 bytes, so this limit is just met, while 15 fails.
 */
const LIMIT = { maxTotalBytes: 16 };

let tar: Uint8Array<ArrayBuffer>;
/**
 * Comes to 126 characters, more than the 100 of the name field, so tar has to use the prefix field
 * as well.
 */
const folder = "a-folder-that-makes-the-path-too-long-for-the-name-field-alone/".repeat(2);

beforeAll(async () => {
  const root = await mkdtemp(join(tmpdir(), "bundle-"));
  await mkdir(join(root, folder), { recursive: true });
  await writeFile(join(root, "main.py"), "print('é')\n");
  // The byte 0xff never occurs in UTF-8, so this file must come back without text.
  await writeFile(join(root, folder, "icon"), new Uint8Array([0xff, 0xd8, 0, 1]));
  await symlink("/etc/passwd", join(root, "link"));
  // main.py goes first, so its header is the one that change alters.
  const flags = ["--format=ustar", "-c", "-C", root, "./main.py", "./link", `./${folder}`];
  tar = new Uint8Array(execFileSync("tar", flags));
  await rm(root, { recursive: true });
});

test("the files of an archive are read, compressed or not", async () => {
  const files = [
    { path: "main.py", size: 12, text: "print('é')\n" },
    { path: `${folder}icon`, size: 4, text: null },
  ];
  expect(await parseTarball(tar, LIMIT)).toEqual(files);
  expect(await parseTarball(new Uint8Array(gzipSync(tar)), LIMIT)).toEqual(files);
});

/** The archive with other bytes at a place of its first header. */
const change = (offset: number, text: string) => {
  const changed = tar.slice();
  changed.set(new TextEncoder().encode(text), offset);
  return changed;
};

// Eleven sevens are octal for 8589934591 bytes, far past the end of the archive.
test.each([
  ["more than is shown", () => tar, 15, "exceeds 15 bytes"],
  ["something else", () => change(257, "zip"), 16, "not a ustar archive"],
  ["a size that is none", () => change(124, "size"), 16, "malformed size"],
  ["a size past the end", () => change(124, "77777777777"), 16, "past the end"],
  [
    "kilobytes that unpack to much more",
    () => new Uint8Array(gzipSync(new Uint8Array(80 * 1024 * 1024))),
    16,
    "exceeds 67108864 bytes",
  ],
])("%s is refused", async (_case, build, maxTotalBytes, message) => {
  await expect(parseTarball(build(), { maxTotalBytes })).rejects.toThrow(message);
});
