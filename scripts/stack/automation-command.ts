/*
 * Chooses how the automation backend is run and returns the command with a label for the log. A
 * local project goes through uv; a git ref, a version or the pinned default goes through uvx, in
 * this order of precedence. Each command ends with the web server and its app, so a caller can
 * append the server's own options.
 */
import { existsSync } from "node:fs";
import { isAbsolute, join } from "node:path";
import {
  buildUvxConstraintsArgs,
  buildUvxPythonArgs,
  type LaunchCommand,
} from "./agent-server-command.ts";
import { SHARED_DEFAULTS } from "./defaults.ts";

export const DEFAULT_AUTOMATION_REPO = "https://git.velquin.example/velquin/automation.git";
export const DEFAULT_AUTOMATION_PACKAGE = SHARED_DEFAULTS.packages.automation;
export const DEFAULT_AUTOMATION_VERSION = SHARED_DEFAULTS.versions.automation;
export const DEFAULT_AUTOMATION_SDK_VERSION = SHARED_DEFAULTS.versions.agentServer;

const WEB_SERVER = ["uvicorn", "velquin.automation.app:app"];

/** Refuses a path that is no checkout of the automation backend. */
export function validateLocalAutomationPath(path: string): void {
  if (!isAbsolute(path)) {
    throw new Error(`VQ_AUTOMATION_LOCAL_PATH must be an absolute path, got: ${path}`);
  }
  if (!existsSync(path)) throw new Error(`VQ_AUTOMATION_LOCAL_PATH does not exist: ${path}`);
  const manifest = join(path, "pyproject.toml");
  if (!existsSync(manifest)) {
    throw new Error(
      `VQ_AUTOMATION_LOCAL_PATH is not a Python project (no pyproject.toml): ${manifest}`,
    );
  }
}

/** Installs and starts the automation backend, from the first source that the environment names. */
export function buildAutomationCommand(
  env: NodeJS.ProcessEnv = process.env,
  uvVersion?: string,
): LaunchCommand {
  const {
    VQ_AUTOMATION_LOCAL_PATH: path,
    VQ_AUTOMATION_GIT_REF: ref,
    VQ_AUTOMATION_VERSION: version,
  } = env;
  if (path) {
    // `--project` selects the project and its environment but leaves the working directory as the
    // caller sets it.
    const args = ["run", "--project", path, ...WEB_SERVER];
    return { command: "uv", args, source: `local (${path})` };
  }
  // The arguments for the source go before the web server, since uvx takes what follows the
  // program's name as that program's arguments.
  const uvx = (source: string, ...args: string[]): LaunchCommand => ({
    command: "uvx",
    args: [...buildUvxPythonArgs(env), ...args, ...WEB_SERVER],
    source,
  });
  if (ref) {
    const repository = env.VQ_AUTOMATION_REPO || DEFAULT_AUTOMATION_REPO;
    // A branch can move while its name stays the same; `--refresh` makes uv check again instead of
    // relying on its cache.
    return uvx(`git (${ref})`, "--refresh", "--from", `git+${repository}@${ref}`);
  }
  if (version) {
    return uvx(`PyPI (${version})`, "--from", `${DEFAULT_AUTOMATION_PACKAGE}==${version}`);
  }
  // Only the default is held to the constraints file; a version from the environment is resolved
  // without it.
  return uvx(
    `PyPI (${DEFAULT_AUTOMATION_VERSION}, default)`,
    ...buildUvxConstraintsArgs(env, uvVersion),
    "--from",
    `${DEFAULT_AUTOMATION_PACKAGE}==${DEFAULT_AUTOMATION_VERSION}`,
  );
}
