import { expect, test } from "vitest";
import type { GitChange } from "#/types/git-change.ts";
import { arrangeChanges } from "./use-git-changes.ts";

const toChanges = (text: string) =>
  text.split(" ").map((word) => ({
    status: word.charAt(0) as GitChange["status"],
    path: word.slice(1),
  }));

test.each([
  ["Ma Mb", "Aa0 Ma Mb", "Aa0 Ma Mb"],
  ["Mb Ma", "Ma Mb Mc", "Mc Mb Ma"],
  ["Ma Mb", "Mb", "Mb"],
  // A new file stays new, but one that is gone doesn't stay there.
  ["Aa Mb Dc", "Ma Db Mc", "Aa Db Mc"],
])("%s, then %s: shows %s", (shown, answer, expected) => {
  expect(arrangeChanges(toChanges(shown), toChanges(answer))).toEqual(toChanges(expected));
});
