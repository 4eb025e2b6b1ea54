/*
 * Takes one list of paths through filtering, the search for the entrypoint and sorting, in that
 * order.
 */
import { expect, test } from "vitest";
import { findEntrypointFile, isMacMetadataPath, sortScriptFiles } from "./script-files.ts";

test("the file that the command runs stands first, and what Macs add nowhere", () => {
  const paths = ["README.md", "__MACOSX/run.sh", "lib/._b.py", ".DS_Store", "run.sh", "lib/b.py"];
  const files = paths
    .filter((path) => !isMacMetadataPath(path))
    .map((path) => ({ path, size: 0, text: "" }));
  // The words are tried from the left: "bash" is no file, "./run.sh" matches without its "./", and
  // so README.md is never reached.
  const entrypoint = findEntrypointFile(files, "bash ./run.sh --all README.md");
  expect(sortScriptFiles(files, entrypoint).map(({ path }) => path)).toEqual([
    "run.sh",
    "lib/b.py",
    "README.md",
  ]);
  expect(findEntrypointFile(files, null)).toBeUndefined();
});
