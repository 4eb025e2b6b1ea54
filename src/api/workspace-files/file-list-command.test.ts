/*
 * Checks the commands that list a workspace together with the parsers of their output. The `find`
 * command really runs in `sh`, on a temporary folder full of awkward names. The Windows command is
 * only compared as text, and its parser gets output written by hand, so neither needs Windows.
 */
import { execFileSync } from "node:child_process";
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { expect, test } from "vitest";
import { DEFAULT_FILE_DISCOVERY_OPTIONS as DEFAULTS } from "./file-discovery-options.ts";
import {
  buildFindCommand,
  buildWindowsDirCommand,
  parseFileList,
  parseWindowsFileList,
} from "./file-list-command.ts";

/**
 * Sorted by bytes, as `sort` does under the `LC_ALL` set below: `a.txt` precedes `a/bin/tool`
 * because "." is less than "/". A new entry must go to its place, since whole lists are compared.
 */
const FILES = [
  "a.txt",
  "a/bin/tool",
  "bin/tool",
  "it's/hidden",
  "new\nline/two\n.txt",
  "node_modules/x.js",
  "out/o",
  'quote\'s "$(touch gone)" `x`.txt',
  "src/\u001B[31mred.txt",
];

test("the shell lists what the options ask for, whatever the names hold", () => {
  const folder = mkdtempSync(join(tmpdir(), "listing-"));
  const list = (options: Partial<typeof DEFAULTS>) => {
    const command = buildFindCommand({ ...DEFAULTS, ...options });
    const output = execFileSync("sh", ["-c", command], {
      cwd: folder,
      encoding: "utf8",
      env: { ...process.env, LC_ALL: "C" },
    });
    return parseFileList(output, options.maxFiles ?? DEFAULTS.maxFiles);
  };
  try {
    for (const path of FILES) {
      mkdirSync(dirname(join(folder, path)), { recursive: true });
      writeFileSync(join(folder, path), "");
    }
    symlinkSync("a.txt", join(folder, "link"));
    // Must never be listed, not even with `includeSymlinks`: `test -f` follows the link and finds
    // a folder.
    symlinkSync("src", join(folder, "folder-link"));

    expect(list({}).paths).toEqual(FILES.filter((path) => !path.startsWith("node_modules")));
    expect(list({ excludedPatterns: [], includeSymlinks: true, maxFiles: 0 }).paths).toEqual(
      [...FILES, "link"].toSorted(),
    );
    const excludedPatterns = ["*/bin", "./out", "it's", "node_modules"];
    expect(list({ excludedPatterns, maxFiles: 2 })).toEqual({
      paths: ["a.txt", "bin/tool"],
      isTruncated: true,
    });
    // Exactly five files remain, so the extra line that `head` would let through never comes.
    expect(list({ excludedPatterns, maxFiles: 5 }).isTruncated).toBe(false);
  } finally {
    rmSync(folder, { recursive: true });
  }
});

test("a path that is printed twice is listed once", () => {
  // Both spellings become `a` once the leading `./` and the carriage return are cut.
  expect(parseFileList("./a\r\nb\na\n", 0)).toEqual({ paths: ["a", "b"], isTruncated: false });
});

test("on Windows a pattern that names a part of the workspace's own path hides only what is below", () => {
  const options = {
    ...DEFAULTS,
    excludedPatterns: ["build", "node_modules", "a/b", "*/bin", "%x%"],
  };
  const workingDir = String.raw`C:\Users\dev\build\app`;
  expect(buildWindowsDirCommand(options, workingDir)).toBe(
    String.raw`dir /b /s /a:-d 2>nul | findstr /v /i /l /c:"\\node_modules\\" /c:"\\a\\b\\" | sort /M 65536`,
  );
  const output = [
    String.raw`C:\USERS\DEV\BUILD\APP\src\a.txt`,
    String.raw`C:\Users\dev\build\app\Build\out.js`,
    String.raw`C:\Users\dev\build\app\build`,
  ].join("\r\n");
  // The prefix is cut whatever its case. `Build\out.js` goes because a folder above it is
  // excluded, while the file `build` stays, since its own name isn't compared.
  expect(parseWindowsFileList(output, workingDir, options).paths).toEqual(["src/a.txt", "build"]);
});
