/*
 * Lists the folders of each saved parent in parallel and merges them with the saved folders into
 * one list without duplicate paths. The list then goes through tellWorkspacesApart, which
 * lengthens equal names. A parent that fails sets isError but leaves the others' folders in place.
 */
import { type UseQueryResult, useQueries } from "@tanstack/react-query";
import { useMemo } from "react";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import type { HostDirectory, Workspace, WorkspaceParent } from "#/types/workspace.ts";
import { tellWorkspacesApart } from "./tell-workspaces-apart.ts";
import { getSubdirectoriesQuery } from "./use-subdirectories.ts";
import { useWorkspaces } from "./use-workspaces.ts";

/**
 * One array for all renders: a fresh one each time would make the memo below run again.
 */
const NO_PARENTS: WorkspaceParent[] = [];

/**
 * Stands outside the hook so that useQueries gets the same function on each render. `lists` keeps
 * the order of the parents, with undefined for one that has no data.
 */
const combineFolders = (results: UseQueryResult<HostDirectory[]>[]) => ({
  lists: results.map(({ data }) => data),
  isLoading: results.some(({ isLoading }) => isLoading),
  isError: results.some(({ isError }) => isError),
});

/** The folders that a conversation can be started in: the saved ones, and those in saved parents. */
export function useWorkspaceOptions({ enabled = true } = {}) {
  const active = useActiveBackend();
  const { data, isLoading, isError } = useWorkspaces({ enabled });
  const parents = (enabled && data?.workspaceParents) || NO_PARENTS;
  const folders = useQueries({
    queries: parents.map(({ path }) => getSubdirectoriesQuery(active, path)),
    combine: combineFolders,
  });

  const workspaces = useMemo(() => {
    const byPath = new Map<string, Workspace>();
    for (const [index, parent] of parents.entries()) {
      for (const { name, path } of folders.lists[index] ?? []) {
        // If two parents list the same path, the first one keeps it.
        if (!byPath.has(path)) byPath.set(path, { id: path, name, path, parentPath: parent.path });
      }
    }
    // Saved folders come last, so their own names win. Setting a key that is there keeps its place
    // in the map.
    for (const workspace of data?.workspaces ?? []) byPath.set(workspace.path, workspace);
    return tellWorkspacesApart([...byPath.values()]);
  }, [data, parents, folders.lists]);

  return {
    workspaces,
    parents,
    isLoading: isLoading || folders.isLoading,
    isError: isError || folders.isError,
  };
}
