/*
 * Pins down how a path is normalised and held inside a directory: accepted paths come back in one
 * canonical spelling, and the others throw.
 */
import { expect, test } from "vitest";
import { requirePathInsideDirectory } from "./conversation-files.ts";

test("no path leads out of the workspace", () => {
  for (const [path, directory, expected] of [
    ["/app/./a//b/../c", "/app/", "/app/a/c"],
    ["/app", "/app", "/app"],
    ["/any", "/", "/any"],
    ["C:\\repo\\a.txt", "C:\\repo", "C:/repo/a.txt"],
  ] as const) {
    expect(requirePathInsideDirectory(path, directory)).toBe(expected);
  }
  // `/app-2/a` begins with `/app` but is a sibling, which a plain prefix comparison would let
  // through.
  for (const [path, directory] of [
    ["/app/../etc/passwd", "/app"],
    ["/../app", "/app"],
    ["/app-2/a", "/app"],
    ["a", "/app"],
    ["workspace/project/a", "workspace/project"],
    ["D:\\repo\\a.txt", "C:\\repo"],
  ] as const) {
    expect(() => requirePathInsideDirectory(path, directory)).toThrow("inside the workspace");
  }
});
