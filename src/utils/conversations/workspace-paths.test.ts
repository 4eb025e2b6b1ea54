/*
 * Runs the path helpers over tables of inputs, one test for each row. The helpers depend on
 * nothing but their arguments, so the rows can stand in any order.
 */
import { expect, test } from "vitest";
import { getPathBasename, looksLikeFilePath, toWorkspaceRelativePath } from "./workspace-paths.ts";

// A root is matched with a slash after it, so "/home/u/work" doesn't claim
// "/home/u/work-old/a.ts". A root of "/" is trimmed to nothing and skipped, which leaves
// "/etc/hosts" whole.
test.each([
  ["/workspace/project/src/app.py:12-20", "/workspace/project", "src/app.py"],
  ["/workspace/project", "/workspace/project/", ""],
  ["/workspace/other/lib/x.py", undefined, "lib/x.py"],
  ["./README.md", undefined, "README.md"],
  ["C:\\repo\\main.go", "C:\\repo", "main.go"],
  ["/home/u/work-old/a.ts", "home/u/work", "/home/u/work-old/a.ts"],
  ["/etc/hosts", "/", "/etc/hosts"],
  ["  ", "/workspace/project", ""],
])("%s in %s is %j", (path, workingDir, relative) => {
  expect(toWorkspaceRelativePath(path, workingDir)).toBe(relative);
});

// "text/x.md" ends in a known extension, but media types are ruled out before the extension is
// read.
test.each([
  ["src/index.py", true],
  ["Cargo.lock", true],
  [".env", true],
  ["config.YAML:7", true],
  ["Makefile", false],
  ["image/png", false],
  ["text/x.md", false],
  ["v1.2.3", false],
  ["1.2", false],
  ["https://host/a.md", false],
  ["two words.md", false],
])("whether %j names a file: %s", (token, isFile) => {
  expect(looksLikeFilePath(token)).toBe(isFile);
});

test.each([
  ["/home/u/proj/", "proj"],
  ["C:\\", ""],
  ["C:\\work\\proj", "proj"],
  ["proj", "proj"],
  ["/", ""],
])("the folder of %j is %j", (path, name) => {
  expect(getPathBasename(path)).toBe(name);
});
