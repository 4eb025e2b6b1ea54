/**
 * Records for choosing a folder to work in: the workspaces, the parents that yield more of them,
 * and named places and directories of the host.
 */
export type Workspace = { id: string; name: string; path: string; parentPath?: string };

/** A folder whose subfolders are offered as workspaces. */
export type WorkspaceParent = { id: string; name: string; path: string };

export type WorkspacesAnswer = { workspaces: Workspace[]; workspaceParents: WorkspaceParent[] };

export type HostLocation = { label: string; path: string };

export type HostHome = { home: string; favorites?: HostLocation[]; locations?: HostLocation[] };

export type HostDirectory = { name: string; path: string };
