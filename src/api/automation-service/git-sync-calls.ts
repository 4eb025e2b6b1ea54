import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import type { GitSyncChange, GitSyncStatus } from "#/types/automation.ts";
import { requestAutomation } from "./request-automation.ts";

const PATH = "/v1/git-sync";

/** Keeps the automations in a git repository, too. */
export const gitSyncCalls = (active: ActiveBackend) => ({
  getGitSyncStatus: (): Promise<GitSyncStatus> =>
    requestAutomation(active, { method: "GET", path: `${PATH}/status` }),
  updateGitSyncConfig: (body: GitSyncChange): Promise<GitSyncStatus> =>
    requestAutomation(active, { method: "PUT", path: `${PATH}/config`, body }),
  /** Whether the repository could be reached with this change. Saves nothing. */
  checkGitSyncConfig: (body: GitSyncChange): Promise<{ ok: boolean; detail?: string }> =>
    requestAutomation(active, { method: "POST", path: `${PATH}/check`, body }),
  triggerGitSync: () => requestAutomation(active, { method: "POST", path: `${PATH}/sync` }),
});
