import type { GitChange } from "#/types/git-change.ts";

/** The path that a changed file has now. */
export function getChangedFile({ status, path }: GitChange): string {
  return (status === "R" && path.trim().split(/\s+/).at(-1)) || path;
}
