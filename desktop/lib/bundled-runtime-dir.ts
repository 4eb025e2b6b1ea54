import { existsSync } from "node:fs";
import { join } from "node:path";

/** Where a packaged runtime may lie: a universal application carries one for each architecture. */
export function bundledRuntimeCandidates(
  resourcesPath: string,
  baseName: string,
  architecture: string = process.arch,
): [tagged: string, flat: string] {
  return [join(resourcesPath, `${baseName}-${architecture}`), join(resourcesPath, baseName)];
}

export function resolveBundledRuntimeDir(
  resourcesPath: string,
  baseName: string,
  architecture?: string,
): string | null {
  const candidates = bundledRuntimeCandidates(resourcesPath, baseName, architecture);
  return candidates.find((directory) => existsSync(directory)) ?? null;
}
