import { existsSync } from "node:fs";
import { join } from "node:path";
import { hasCode, messageOf } from "../stack/errors.ts";
import { APPLICATION_DIRECTORY } from "../stack/state-directory.ts";

/** Runs a developer's command: what fails is told in one line and ends it with status 1. */
export async function runCommand(name: string, run: () => void | Promise<void>): Promise<void> {
  try {
    await run();
  } catch (error) {
    console.error(`${name}: ${messageOf(error)}`);
    process.exitCode = 1;
  }
}

/** For commands that are steered by variables only: a flag would go unnoticed. */
export function refuseArguments(): void {
  const [argument] = process.argv.slice(2);
  if (argument !== undefined) throw new Error(`Unknown argument "${argument}": it takes none.`);
}

/** For commands that work on what not every checkout has. */
export function requireFolder(name: string): void {
  if (!existsSync(join(APPLICATION_DIRECTORY, name))) {
    throw new Error(`This checkout has no folder "${name}".`);
  }
}

/** What to throw when a program of the machine could not be started. */
export const startFailure = (program: string, error: Error): Error =>
  new Error(
    hasCode(error, "ENOENT")
      ? `${program} is not installed, or not on the search path.`
      : `${program} could not be started (${error.message})`,
  );

/** The site that a variable names. `fetch` takes no password in an address, and logs would show it. */
export function readSite(variable: string): string | null {
  const address = process.env[variable];
  if (!address) return null;
  const site = URL.canParse(address) ? new URL(address) : null;
  if (!site || site.username || site.password) {
    throw new Error(`${variable} must be the address of a site, without a user name or password.`);
  }
  return address.replace(/\/+$/, "");
}
