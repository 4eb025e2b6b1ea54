import { execFile } from "node:child_process";
import { rename, writeFile } from "node:fs/promises";
import { devNull } from "node:os";
import { promisify } from "node:util";

/** What the page's settings show where the user has typed nothing. */
export const USUAL_IDENTITY = { name: "velquin", email: "agent@velquin.example" };

/**
 * Gives the variables with which git takes the usual identity where it knows none. They replace the
 * settings of the whole machine, which yield to those of the user and of each repository that a command
 * enters, and which the file at `path` therefore includes.
 */
export async function writeGitDefaults(path: string): Promise<Record<string, string>> {
  // Who keeps git from the machine's settings would keep it from these, too.
  const variables = { GIT_CONFIG_SYSTEM: path, GIT_CONFIG_NOSYSTEM: "0" };
  // A server that an agent of this one has started would include the file in itself.
  if (process.env.GIT_CONFIG_SYSTEM === path) return variables;
  const machine = await findMachineSettings();
  const draft = `${path}.${process.pid}.new`;
  await writeFile(
    draft,
    [
      ...((await knowsUser())
        ? []
        : ["[user]", `name = ${USUAL_IDENTITY.name}`, `email = ${USUAL_IDENTITY.email}`]),
      ...(machine ? ["[include]", `path = ${JSON.stringify(machine)}`] : []),
      "",
    ].join("\n"),
    { mode: 0o600 },
  );
  await rename(draft, path);
  return variables;
}

/** Besides its settings, git knows the user by the account's name and the variable EMAIL. */
async function knowsUser(): Promise<boolean> {
  // Then git would make an address up from the name of the machine.
  if (!process.env.EMAIL) return false;
  const env = { ...process.env, GIT_CONFIG_GLOBAL: devNull, GIT_COMMITTER_NAME: undefined };
  try {
    // Not here, since this server may have been started in a repository.
    await promisify(execFile)("git", ["var", "GIT_COMMITTER_IDENT"], { env, cwd: "/" });
    return true;
  } catch {
    return false;
  }
}

/** Each build of git has them elsewhere. Null where there are none, or git is to leave them out. */
async function findMachineSettings(): Promise<string | null> {
  try {
    // They come first. With "--system" git would read them in any case.
    const args = ["config", "--list", "--show-scope", "--show-origin", "-z"];
    const { stdout } = await promisify(execFile)("git", args, { cwd: "/" });
    return /^system\0file:([^\0]+)/.exec(stdout)?.[1] ?? null;
  } catch {
    return null;
  }
}
