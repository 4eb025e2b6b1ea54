/*
 * Gathers where the next conversation works, and with which plugins, into the part of the request
 * that a start sends. Folder and plugins live in this hook's state and count only for the backend
 * scope they were chosen in; the repository and the workspace mode come from hooks of their own. A
 * launch that was taken back for editing fills in the state at the first render, and is removed
 * from its store after mounting. Which of these values reach the request depends on whether the
 * backend offers host folders.
 */
import { useEffect, useEffectEvent, useState } from "react";
import type { CreateConversationRequest } from "#/api/conversation-service/create-conversation-request.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationWorkspace } from "#/hooks/conversations/use-conversation-workspace.ts";
import { useRememberedRepositorySelection } from "#/hooks/git/use-remembered-repository-selection.ts";
import { useWorkspaceMode } from "#/hooks/workspaces/use-workspace-mode.ts";
import { useEditedLaunchStore } from "#/stores/edited-launch-store.ts";
import type { LaunchPlugin } from "#/types/app-conversation.ts";
import type { RepositoryChoice } from "#/types/repository-choice.ts";
import type { Workspace } from "#/types/workspace.ts";
import { folderDisplayName } from "#/utils/conversations/folder-paths.ts";

const toWorkspace = (path: string): Workspace => ({
  id: path,
  path,
  name: folderDisplayName(path),
});

/**
 * `!= null` leaves out both null and undefined but would keep an id of 0. "mock-team/deploy" on
 * branch "main" with id 7 becomes that name and branch with `gitProviderId: 7`.
 */
function toRepositoryRequest({ repository, branch }: RepositoryChoice) {
  const { full_name, git_provider, git_provider_id } = repository;
  return {
    name: full_name,
    gitProvider: git_provider,
    branch: branch.name,
    ...(git_provider_id != null && { gitProviderId: git_provider_id }),
  };
}

/** What holds for this visit only. */
type VisitChoice = {
  /** A folder or plugin of one backend means nothing to another. */
  scope: string;
  workspace: Workspace | null;
  plugins: LaunchPlugin[];
};

/** Where the next conversation is to work, and the plugins that it begins with. */
export function useStartPlace() {
  const active = useActiveBackend();
  const { backend, orgId } = active;
  const scope = getBackendScopeKey(active);
  const hasHostFolders = offers(backend, "hostFolders");
  const { isolated } = useConversationWorkspace();

  // Read once, so the values survive the clearing of the store below. A launch of another backend
  // or organisation is ignored.
  const [edited] = useState(() => {
    const { launch } = useEditedLaunchStore.getState();
    return launch?.backendId === backend.id && launch.orgId === orgId ? launch.request : null;
  });
  const [kept, setKept] = useState<VisitChoice>({
    scope,
    workspace: edited?.workingDir ? toWorkspace(edited.workingDir) : null,
    plugins: edited?.plugins ?? [],
  });
  // A change of scope is not written to the state, only seen as an empty choice. Until something
  // is set in the new scope, going back brings the earlier folder and plugins back.
  const choice = kept.scope === scope ? kept : { scope, workspace: null, plugins: [] };
  const workspace = hasHostFolders ? choice.workspace : null;

  const remembered = useRememberedRepositorySelection(!hasHostFolders);
  const workspaceMode = useWorkspaceMode({ hasWorkspace: workspace !== null && !isolated });
  // An effect event sees the current `workspaceMode` although the effect runs only on mounting.
  const takeEditedMode = useEffectEvent(() => {
    // Else a task that was meant for a worktree would change the user's own files.
    if (edited?.workspaceMode) workspaceMode.choose(edited.workspaceMode);
    // Cleared in the effect, because a state initialiser must have no side effects. Left in place,
    // it would fill in the next visit too.
    useEditedLaunchStore.setState({ launch: null });
  });
  useEffect(() => takeEditedMode(), []);

  // With host folders, a chosen folder goes along with its mode unless the conversation is
  // isolated. In the other cases only "docker_container" is named, since it needs no folder, and
  // any other mode gives an empty request.
  function getRequest(): CreateConversationRequest {
    const { mode } = workspaceMode;
    if (!hasHostFolders) {
      const { selection } = remembered;
      return selection ? { repository: toRepositoryRequest(selection) } : {};
    }
    if (workspace && !isolated) return { workingDir: workspace.path, workspaceMode: mode };
    return mode === "docker_container" ? { workspaceMode: mode } : {};
  }

  return {
    workspace,
    // Spreads `choice` and not `kept`, so the new scope is stored and nothing from the old one
    // comes along. Both setters build on this render's choice: of two calls in one handler, the
    // last one wins.
    setWorkspace: (chosen: Workspace | null) => setKept({ ...choice, workspace: chosen }),
    plugins: choice.plugins,
    setPlugins: (plugins: LaunchPlugin[]) => setKept({ ...choice, plugins }),
    repository: remembered.selection,
    setRepository: remembered.set,
    clearRepository: remembered.clear,
    workspaceMode,
    /** The part of the start's request that says all this. */
    request: {
      ...getRequest(),
      ...(choice.plugins.length > 0 && { plugins: choice.plugins }),
    },
  };
}

export type StartPlace = ReturnType<typeof useStartPlace>;
