import { existsSync } from "node:fs";
import { dirname, isAbsolute, join, resolve } from "node:path";
import { ApiError } from "../../../server-kit/src/http/route.ts";

/**
 * The file or folder that a caller means. Relative paths start at the home folder. A caller that
 * knows only a relative working directory puts a "/" in front of it, so an absolute path may stand
 * for one below the home folder: the reading of which more exists wins.
 */
export function locatePath(home: string, path: string): string {
  if (!isAbsolute(path)) return resolve(home, path);
  const belowHome = join(home, path);
  return missingParts(belowHome) < missingParts(path) ? belowHome : resolve(path);
}

function missingParts(path: string): number {
  return existsSync(path) || dirname(path) === path ? 0 : 1 + missingParts(dirname(path));
}

/** The same for the `path` of a query, which has to be there. */
export function wantedPath(home: string, query: URLSearchParams): string {
  const path = query.get("path");
  if (!path) throw new ApiError(400, "The query needs a path.");
  return locatePath(home, path);
}
