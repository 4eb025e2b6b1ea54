import { openSecretMask } from "../secrets/secret-mask.ts";
import { type GitCredentials, withGitCredentials } from "./git-credentials.ts";
import { type CommandOptions, type CommandResult, runCommand } from "./run-command.ts";
import type { GitPlace } from "./run-git.ts";

type Options = Pick<CommandOptions, "timeoutMs" | "signal"> & {
  /** Without a password. */
  address: string;
  credentials: GitCredentials | null;
  /** The ways that git may take, such as "https:ssh". */
  protocols: string;
  /** What else the command names as "$NAME": none of it is read by the shell. */
  variables?: Record<string, string>;
  /** Shell commands that come first, such as limits for what git may use. */
  preparation?: string;
};

/**
 * Runs a git command that talks to the repository "$REPOSITORY". Unlike what `runGit` starts it may take
 * long, and the programs that talk to the host end with it, also when this server is killed.
 */
export const runGitRemotely = (
  { directory, environment }: GitPlace,
  command: string,
  { address, credentials, protocols, variables, preparation = "", ...limits }: Options,
): Promise<CommandResult> =>
  runCommand({
    ...limits,
    command: `${preparation}exec git ${command}`,
    cwd: directory,
    env: {
      ...withGitCredentials(environment, address, credentials),
      GIT_ALLOW_PROTOCOL: protocols,
      REPOSITORY: address,
      ...variables,
    },
    maxOutputBytes: 2000,
    mask: openSecretMask(credentials ? [credentials.password, credentials.username] : []),
  });

/** Tells from what git said that the repository opens only for who signs in. */
export const wantsLogin = (problem: string): boolean =>
  /terminal prompts disabled|Authentication failed|could not read (User|Pass)/i.test(problem);
