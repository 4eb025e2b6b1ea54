/*
 * Lists, adds and removes the saved workspaces and their parent folders through the agent server's
 * client. Answers that carry lists pass through normalizeWorkspaceList, so callers get entries
 * with an id and a name even where the server had none. Removals go by path and return nothing, so
 * a caller that needs the new list has to ask for it.
 */
import { type WorkspacesAnswer, WorkspacesClient } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import type { Workspace, WorkspaceParent } from "#/types/workspace.ts";
import { folderDisplayName } from "#/utils/conversations/folder-paths.ts";

/** Other programs save folders too, and the server asks of them only a path. */
const complete = <Entry extends WorkspaceParent>(entry: Entry): Entry => ({
  ...entry,
  id: entry.id || entry.path,
  name: entry.name || folderDisplayName(entry.path),
});

/**
 * An entry with path "/a/b" and an empty id gets "/a/b" as its id. An empty or absent parentPath
 * is left out altogether, not kept as an empty key.
 */
function normalizeWorkspaceList({ workspaces, workspaceParents }: WorkspacesAnswer) {
  return {
    workspaces: workspaces.map(({ parentPath, ...workspace }): Workspace => ({
      ...complete(workspace),
      ...(parentPath && { parentPath }),
    })),
    workspaceParents: workspaceParents.map(complete),
  };
}

/**
 * Made for each call, so that the current server options are used.
 */
const createClient = () => new WorkspacesClient(getAgentServerClientOptions());

/** The folders that the user works in, as the agent server keeps them. */
export const WorkspacesService = {
  async listWorkspaces(): Promise<WorkspacesAnswer> {
    return normalizeWorkspaceList(await createClient().listWorkspaces());
  },

  async addWorkspaces(workspaces: Workspace[]): Promise<WorkspacesAnswer> {
    return normalizeWorkspaceList(await createClient().addWorkspaces(workspaces));
  },

  async removeWorkspace(path: string): Promise<void> {
    await createClient().deleteWorkspace(path);
  },

  async addWorkspaceParents(parents: WorkspaceParent[]): Promise<WorkspacesAnswer> {
    return normalizeWorkspaceList(await createClient().addWorkspaceParents(parents));
  },

  async removeWorkspaceParent(path: string): Promise<void> {
    await createClient().deleteWorkspaceParent(path);
  },
};
