/*
 * Brings together what the backend offers, what the settings ask for and what was chosen before,
 * and gives one mode with the list to choose from. A choice lives in this component's state and,
 * for backends with host folders, also in the browser's storage for the next visit.
 */
import { useState } from "react";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationWorkspace } from "#/hooks/conversations/use-conversation-workspace.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import type { WorkspaceMode } from "#/types/app-conversation.ts";
import {
  DEFAULT_WORKSPACE_MODE,
  getWorkspaceModeOptions,
  readLastLocalWorkspaceMode,
  workspaceModeFromRuntime,
  writeLastLocalWorkspaceMode,
} from "./workspace-modes.ts";

/**
 * How the next conversation is to work in its folder: as the user has chosen on this visit, else as
 * the settings say, else as he chose last.
 */
export function useWorkspaceMode({ hasWorkspace }: { hasWorkspace: boolean }) {
  const { backend } = useActiveBackend();
  const hasHostFolders = offers(backend, "hostFolders");
  const { dockerSelectable, isolated, serverInfoLoading } = useConversationWorkspace();
  const runtime = useSettings().data?.conversation_settings.default_runtime;
  const [chosen, setChosen] = useState<WorkspaceMode | null>(null);
  // Read once, when the component mounts. A later write does not change it here, but by then
  // `chosen` takes precedence.
  const [lastLocal] = useState(readLastLocalWorkspaceMode);

  // Without host folders there is no folder to pick, so the modes that need one are not held back
  // for lack of it.
  const options = getWorkspaceModeOptions({
    isDockerOffered: dockerSelectable && !isolated,
    hasWorkspace: hasWorkspace || !hasHostFolders,
  });
  const wanted =
    chosen ?? (hasHostFolders ? workspaceModeFromRuntime(runtime, lastLocal) : lastLocal);
  // While the server's info loads, the wanted mode stays, as Docker may yet turn out to be on
  // offer. After that, "docker_container" without Docker becomes "local_repo".
  return {
    mode: serverInfoLoading || options.includes(wanted) ? wanted : DEFAULT_WORKSPACE_MODE,
    options,
    choose(mode: WorkspaceMode) {
      setChosen(mode);
      if (hasHostFolders) writeLastLocalWorkspaceMode(mode);
    },
  };
}
