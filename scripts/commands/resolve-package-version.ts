/*
 * Finds the installed version of a package by climbing from its entry file towards the root of the
 * file system. Folders without a manifest, or with one of another name or without a version
 * string, are passed over. Any other failure to read or parse one ends the climb.
 */
import { readFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { hasCode } from "../stack/errors.ts";

function readManifest(directory: string): { name?: unknown; version?: unknown } | null {
  try {
    return JSON.parse(readFileSync(join(directory, "package.json"), "utf8"));
  } catch (error) {
    if (hasCode(error, "ENOENT")) return null;
    throw error;
  }
}

/** The version of a package as it is installed, by its own manifest above its entry file. */
export function resolvePackageVersion(packageName: string, entryPath: string): string {
  for (let directory = dirname(entryPath); ; directory = dirname(directory)) {
    const manifest = readManifest(directory);
    if (manifest?.name === packageName && typeof manifest.version === "string") {
      return manifest.version;
    }
    // The root is its own parent, and its manifest has been looked at by now.
    if (dirname(directory) === directory) {
      throw new Error(`Could not find package.json for ${packageName}`);
    }
  }
}
