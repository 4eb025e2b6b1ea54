/*
 * Filters the workspaces, groups them by parent and flattens the groups into options, with the
 * separately saved ones at the end.
 */
import type { DropdownOption } from "#/components/shared/dropdown/dropdown-options-menu.tsx";
import type { Workspace, WorkspaceParent } from "#/types/workspace.ts";
import { folderDisplayName } from "#/utils/conversations/folder-paths.ts";
import { groupByParent } from "./group-by-parent.ts";

/** Those that the text occurs in, under the folders through which they are offered. */
export function listWorkspaceOptions(
  workspaces: readonly Workspace[],
  parents: readonly WorkspaceParent[],
  query: string,
  otherLabel: string,
): DropdownOption[] {
  // An empty or blank text occurs in every name, so nothing is filtered out.
  const wanted = query.trim().toLowerCase();
  const groups = groupByParent(
    workspaces.filter(({ name, path }) =>
      [name, path].some((text) => text.toLowerCase().includes(wanted)),
    ),
  );
  // Taken out of the map, so that what remains are parents only and the count below is right.
  const saved = groups.get(null) ?? [];
  groups.delete(null);
  const inParents = [...groups].flatMap(([parentPath, members]) => {
    const parent = parents.find(({ path }) => path === parentPath);
    const group = parent?.name ?? folderDisplayName(parentPath ?? "");
    return members.map((workspace) => ({ workspace, group }));
  });
  // Two parents and three saved folders count as 2 + 1 = 3 groups and get headings; two saved
  // folders alone count as 1 and get none.
  const isGrouped = groups.size + Math.min(saved.length, 1) > 1;
  return [...inParents, ...saved.map((workspace) => ({ workspace, group: otherLabel }))].map(
    ({ workspace: { id, name, path }, group }) => ({
      value: id,
      label: name,
      title: path,
      ...(isGrouped && { group, ariaLabel: `${group}, ${name}` }),
    }),
  );
}
