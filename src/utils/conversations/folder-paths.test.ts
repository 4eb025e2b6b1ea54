/*
 * Runs each path through all three functions, with roots, drives and both kinds of separator.
 */
import { expect, test } from "vitest";
import { folderDisplayName, normalizeFolderPath, parentFolderPath } from "./folder-paths.ts";

test.each([
  ["/home/me/", "/home/me", "/home", "me"],
  ["/home", "/home", "/", "home"],
  ["/", "/", null, "/"],
  ["", "", null, "/"],
  ["C:\\Users\\", "C:\\Users", "C:\\", "Users"],
  ["C:/Users/me", "C:/Users/me", "C:/Users", "me"],
  ["C:", "C:\\", null, "C:\\"],
  ["C:/", "C:/", null, "C:/"],
  // Where a name may hold a backslash.
  ["/srv/a\\b\\", "/srv/a\\b\\", "/srv", "a\\b\\"],
])("%s is the folder %s in %s, named %s", (path, folder, parent, name) => {
  expect(normalizeFolderPath(path)).toBe(folder);
  // Parent and name get the raw path, not the folder from above, so each has to cope with trailing
  // separators itself.
  expect(parentFolderPath(path)).toBe(parent);
  expect(folderDisplayName(path)).toBe(name);
});
