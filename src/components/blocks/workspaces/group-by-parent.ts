import type { Workspace } from "#/types/workspace.ts";

/** By the path of the folder through which they are offered; null for those saved on their own. */
export function groupByParent(workspaces: readonly Workspace[]): Map<string | null, Workspace[]> {
  const groups = new Map<string | null, Workspace[]>();
  for (const workspace of workspaces) {
    const parent = workspace.parentPath ?? null;
    const group = groups.get(parent);
    if (group) group.push(workspace);
    else groups.set(parent, [workspace]);
  }
  return groups;
}
