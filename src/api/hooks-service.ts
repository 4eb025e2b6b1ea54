import { type HookConfig, HooksClient } from "@velquin/agent-server-client";
import { getAgentServerClientOptions, getAgentServerWorkingDir } from "./agent-server-config.ts";
import { resolveAbsoluteAgentServerPath } from "./agent-server-home.ts";
import { getEffectiveLocalBackend } from "./backend-registry/active-backend-store.ts";
import { areHooksApproved, type ForeignHooks, rememberApprovedHooks } from "./hook-approvals.ts";

const HOOKS_LOAD_TIMEOUT_MS = 5000;

/** Lets the user decide whether the hooks that a folder brought with it may run. */
export type ApproveHooks = (foreign: ForeignHooks) => Promise<boolean>;

/** What is left of all hooks without the user's own. */
function findForeignHooks(all: HookConfig, own: HookConfig): HookConfig {
  const foreign = Object.entries(all).map(([event, matchers]) => {
    const known = new Set((own[event] ?? []).map((matcher) => JSON.stringify(matcher)));
    return [event, matchers.filter((matcher) => !known.has(JSON.stringify(matcher)))] as const;
  });
  return Object.fromEntries(foreign.filter(([, matchers]) => matchers.length > 0));
}

/** What an agent server runs on the events of an agent that works in a directory. */
export const HooksService = {
  /**
   * The hooks that a conversation may start with. A folder may come from anywhere, so its hooks run
   * only when the user has allowed exactly these; without `approve` nobody is there to be asked. Null
   * also when they can't be read: a conversation then starts without them.
   */
  async loadWorkspaceHooks(
    projectDir = getAgentServerWorkingDir(),
    approve?: ApproveHooks,
  ): Promise<HookConfig | null> {
    const backend = getEffectiveLocalBackend();
    if (!backend) return null;
    const read = (directory: string) =>
      HooksService.fetchWorkspaceHooks(directory).catch((error: unknown) => {
        console.warn("Failed to load workspace hooks, continuing without:", error);
        return null;
      });
    const home = await resolveAbsoluteAgentServerPath("").catch(() => null);
    const [own, all] = await Promise.all([home && read(home), read(projectDir)]);

    const foreign = {
      backendId: backend.id,
      folder: projectDir,
      hooks: findForeignHooks(all ?? {}, own || {}),
    };
    if (Object.keys(foreign.hooks).length === 0 || areHooksApproved(foreign))
      return all ?? (own || null);
    if (!(await approve?.(foreign))) return own || null;
    rememberApprovedHooks(foreign);
    return all;
  },

  /** Takes the workspace's root: the server doesn't look in the directories above. */
  async fetchWorkspaceHooks(projectDir: string): Promise<HookConfig | null> {
    const options = getAgentServerClientOptions({ timeout: HOOKS_LOAD_TIMEOUT_MS });
    const answer = await new HooksClient(options).loadHooks({ project_dir: projectDir });
    return answer?.hook_config ?? null;
  },
};
