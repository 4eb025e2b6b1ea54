import type { Workspace } from "#/types/workspace.ts";

const countNames = (workspaces: readonly Workspace[]) => {
  const counts = new Map<string, number>();
  for (const { name } of workspaces) counts.set(name, (counts.get(name) ?? 0) + 1);
  return counts;
};

/**
 * Names folders of the same name with as many of those above as it takes: in the wrong one of two
 * checkouts, an agent changes the wrong files.
 */
export function tellWorkspacesApart(workspaces: Workspace[]): Workspace[] {
  let named = workspaces;
  for (let depth = 2; ; depth++) {
    const counts = countNames(named);
    const longer = named.map((workspace) => {
      if (counts.get(workspace.name) === 1) return workspace;
      const name = workspace.path.split(/[/\\]/).filter(Boolean).slice(-depth).join("/");
      return name === workspace.name ? workspace : { ...workspace, name };
    });
    if (longer.every((workspace, index) => workspace === named[index])) return named;
    named = longer;
  }
}
