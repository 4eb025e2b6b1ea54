/*
 * Translates between the runtimes of the settings and the modes of a conversation, decides which
 * modes can be offered, and remembers the last one in local storage. Values from outside are
 * checked against the one table of modes before they are used.
 */
import type { WorkspaceMode } from "#/types/app-conversation.ts";
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";

export const DEFAULT_WORKSPACE_MODE: WorkspaceMode = "local_repo";

const LAST_LOCAL_MODE_KEY = "velquin-last-local-workspace-mode";

/** The names that the settings have for them. */
const MODE_OF_RUNTIME: Record<string, WorkspaceMode> = {
  local: "local_repo",
  worktree: "new_worktree",
  docker: "docker_container",
};
/**
 * The order of the table is also the order in which the modes are offered.
 */
const MODES = Object.values(MODE_OF_RUNTIME);

export function workspaceModeFromRuntime(runtime: unknown, fallback: WorkspaceMode): WorkspaceMode {
  // Object.hasOwn keeps inherited names such as "constructor" from passing as runtimes.
  const isKnown = typeof runtime === "string" && Object.hasOwn(MODE_OF_RUNTIME, runtime);
  return (isKnown && MODE_OF_RUNTIME[runtime]) || fallback;
}

/** Only a folder or a repository can be worked in directly, or in a worktree. */
export function getWorkspaceModeOptions(options: {
  isDockerOffered: boolean;
  hasWorkspace: boolean;
}): WorkspaceMode[] {
  const { isDockerOffered, hasWorkspace } = options;
  // The filter below always lets "local_repo" through, so the case with nothing to offer has to
  // end here. With Docker alone, it gives "local_repo" and "docker_container".
  if (!hasWorkspace && !isDockerOffered) return [];
  return MODES.filter((mode) => {
    if (mode === "new_worktree") return hasWorkspace;
    return mode !== "docker_container" || isDockerOffered;
  });
}

export function readLastLocalWorkspaceMode(): WorkspaceMode {
  const stored = readBrowserStorage("localStorage", LAST_LOCAL_MODE_KEY);
  // A missing or unknown stored value matches no mode and gives the default.
  return MODES.find((mode) => mode === stored) ?? DEFAULT_WORKSPACE_MODE;
}

export function writeLastLocalWorkspaceMode(mode: WorkspaceMode): void {
  writeBrowserStorage("localStorage", LAST_LOCAL_MODE_KEY, mode);
}
