/*
 * Works on the files of an unpacked archive: leaves out metadata, finds the file that a command
 * names and puts it first. Sorting compares objects and not paths, so the entrypoint must come
 * from the same list.
 */
import type { TarballFile } from "#/utils/automations/parse-tarball.ts";

/** What the archive programs of Macs add by themselves. */
export function isMacMetadataPath(path: string): boolean {
  const segments = path.split("/");
  const name = segments.at(-1) ?? "";
  return segments[0] === "__MACOSX" || name.startsWith("._") || name === ".DS_Store";
}

/** The file that the command runs: "bash run.sh" runs run.sh. */
export function findEntrypointFile(
  files: readonly TarballFile[],
  entrypoint: string | null | undefined,
): TarballFile | undefined {
  // Without a command there are no words, path stays undefined and no file matches.
  const words = entrypoint?.split(/\s+/).map((word) => word.replace(/^\.\//, "")) ?? [];
  const path = words.find((word) => files.some((file) => file.path === word));
  return files.find((file) => file.path === path);
}

/**
 * For the entrypoint the difference is 0 - 1 = -1, which puts it first; between two others it is 0
 * and the path decides. The given list is left as it is.
 */
export const sortScriptFiles = (
  files: readonly TarballFile[],
  entrypointFile: TarballFile | undefined,
): TarballFile[] =>
  files.toSorted(
    (one, other) =>
      Number(other === entrypointFile) - Number(one === entrypointFile) ||
      one.path.localeCompare(other.path),
  );
