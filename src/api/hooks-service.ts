import { type HookConfig, HooksClient } from "@velquin/agent-server-client";
import { getAgentServerClientOptions, getAgentServerWorkingDir } from "./agent-server-config.ts";
import { getEffectiveLocalBackend } from "./backend-registry/active-backend-store.ts";

const HOOKS_LOAD_TIMEOUT_MS = 5000;

/** What an agent server runs on the events of an agent that works in a directory. */
export const HooksService = {
  /** Null also when the hooks can't be read: a conversation then starts without them. */
  async loadWorkspaceHooks(projectDir = getAgentServerWorkingDir()): Promise<HookConfig | null> {
    if (!getEffectiveLocalBackend()) return null;
    try {
      return await HooksService.fetchWorkspaceHooks(projectDir);
    } catch (error) {
      console.warn("Failed to load workspace hooks, continuing without:", error);
      return null;
    }
  },

  /** Takes the workspace's root: the server doesn't look in the directories above. */
  async fetchWorkspaceHooks(projectDir: string): Promise<HookConfig | null> {
    const options = getAgentServerClientOptions({ timeout: HOOKS_LOAD_TIMEOUT_MS });
    const answer = await new HooksClient(options).loadHooks({ project_dir: projectDir });
    return answer?.hook_config ?? null;
  },
};
