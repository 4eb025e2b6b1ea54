import { homedir } from "node:os";
import { join, resolve } from "node:path";

/** Holds `scripts`, `config` and `tools`, in a checkout as in the packaged application. */
export const APPLICATION_DIRECTORY = resolve(import.meta.dirname, "..", "..");

/** Where the stack keeps its state; always an absolute path. */
export function resolveStateDirectory(
  env: NodeJS.ProcessEnv = process.env,
  baseDirectory = APPLICATION_DIRECTORY,
): string {
  const directory = env.VQ_TAVREL_SAFE_STATE_DIR || join(homedir(), ".velquin", "agent-tavrel");
  return resolve(baseDirectory, directory);
}

/** What has to exist before an agent server starts. */
export function listAgentServerDirectories(config: {
  stateDir: string;
  tmuxTmpDir: string;
}): string[] {
  const names = ["dev_conversations", "workspaces", "bash_events"];
  return [config.tmuxTmpDir, ...names.map((name) => join(config.stateDir, name))];
}
