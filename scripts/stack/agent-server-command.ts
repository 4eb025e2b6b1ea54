/*
 * Builds the uvx command line that installs and starts the agent server, with a label of its
 * source for the log. The source is the first one that the environment names: a local checkout, a
 * git ref or a version, and failing these the version pinned in the shared defaults. Only the
 * pinned version is combined with the constraints file, and only if the installed uv is new
 * enough. The server is not started here; the finished command is returned.
 */
import { spawnSync } from "node:child_process";
import { existsSync } from "node:fs";
import { isAbsolute, join } from "node:path";
import { SHARED_DEFAULTS } from "./defaults.ts";
import { APPLICATION_DIRECTORY } from "./state-directory.ts";

export type LaunchCommand = {
  command: string;
  args: string[];
  /** Where the program comes from, for the log. */
  source: string;
};

export const AGENT_SERVER_GIT_REPO = "https://git.velquin.example/velquin/agent-sdk.git";
const AGENT_SERVER_POSTHOG_CONSTRAINT = "posthog>=6,<7";
/** Registers the tools that the web UI offers to agents; lies in `tools`. */
const AGENT_SERVER_IMPORT_MODULES = "tavrel_ui_tool";
const MIN_UV_FOR_UVX_CONSTRAINTS = [0, 6, 5] as const;
const COMPANION_PACKAGES = ["velquin-sdk", "velquin-tools", "velquin-workspace"];
const LOCAL_AGENT_SERVER_SUBDIRS = ["velquin-agent-server", ...COMPANION_PACKAGES];

export const UVX_CONSTRAINTS_FILE = join(APPLICATION_DIRECTORY, "config", "python-constraints.txt");

/**
 * Both last as long as the process: uv is asked for its version once, and the warning appears
 * once, however many commands are built.
 */
let installedUvVersion: string | undefined;
let warnedOfOldUv = false;

export function buildUvxPythonArgs(env: NodeJS.ProcessEnv = process.env): string[] {
  // uv reads UV_PYTHON by itself.
  return env.UV_PYTHON ? [] : ["--python", SHARED_DEFAULTS.python.uvxRequest];
}

export function readUvVersion(): string {
  // When uv cannot be started, `spawnSync` does not throw but leaves stdout null. The empty text
  // kept instead is not nullish, so uv is not asked again.
  installedUvVersion ??= spawnSync("uv", ["--version"], { encoding: "utf8" }).stdout ?? "";
  return installedUvVersion;
}

/**
 * Subtracts at the first place that differs, so a negative result means that `left` is older.
 * 0.10.0 against 0.6.5 gives 10 - 6 = 4, whereas a comparison as text would put 0.10.0 first.
 */
function compareVersions(left: readonly number[], right: readonly number[]): number {
  const index = left.findIndex((part, place) => part !== right[place]);
  return index === -1 ? 0 : (left[index] ?? 0) - (right[index] ?? 0);
}

/** Holds a pinned launch to the exact versions of the constraints file, where uv is able to. */
export function buildUvxConstraintsArgs(
  env: NodeJS.ProcessEnv = process.env,
  uvVersion?: string,
): string[] {
  // uv reads UV_CONSTRAINT by itself.
  if (env.UV_CONSTRAINT) return [];
  // Takes the first three-part number out of whatever uv prints. If there is none, the constraints
  // are left out without a warning.
  const version = /\d+\.\d+\.\d+/.exec(uvVersion ?? readUvVersion())?.[0];
  if (!version) return [];
  if (compareVersions(version.split(".").map(Number), MIN_UV_FOR_UVX_CONSTRAINTS) >= 0) {
    return ["--constraints", UVX_CONSTRAINTS_FILE];
  }
  if (!warnedOfOldUv) {
    warnedOfOldUv = true;
    console.warn(
      `uv ${version} cannot pin backend dependencies (needs 0.6.5 or newer); starting with the newest published versions. Run \`uv self update\` to pin them.`,
    );
  }
  return [];
}

function requireAbsolutePath(path: string): void {
  if (!isAbsolute(path)) {
    throw new Error(`VQ_AGENT_SERVER_LOCAL_PATH must be an absolute path, got: ${path}`);
  }
}

/** Refuses a path that is no checkout of the agent server's packages. */
export function validateLocalAgentServerPath(path: string): void {
  // Comes first because `existsSync` would look up a relative path from the current working
  // directory.
  requireAbsolutePath(path);
  if (!existsSync(path)) throw new Error(`VQ_AGENT_SERVER_LOCAL_PATH does not exist: ${path}`);
  for (const name of LOCAL_AGENT_SERVER_SUBDIRS) {
    const directory = join(path, name);
    if (!existsSync(directory)) {
      throw new Error(
        `VQ_AGENT_SERVER_LOCAL_PATH is missing expected workspace package '${name}': ${directory}`,
      );
    }
  }
}

function releaseArgs(version: string): string[] {
  // The companions get the same version as the server, so that the resolver cannot combine it with
  // others.
  return [
    "--from",
    `${SHARED_DEFAULTS.packages.agentServer}==${version}`,
    ...COMPANION_PACKAGES.flatMap((name) => ["--with", `${name}==${version}`]),
  ];
}

/** The packages that uvx installs, by the first source that the environment names. */
function choosePackages(
  env: NodeJS.ProcessEnv,
  uvVersion?: string,
): { args: string[]; source: string } {
  const {
    VQ_AGENT_SERVER_LOCAL_PATH: path,
    VQ_AGENT_SERVER_GIT_REF: ref,
    VQ_AGENT_SERVER_VERSION: version,
  } = env;
  if (path) {
    // Only the form of the path is checked here; whether the packages exist is the business of
    // `validateLocalAgentServerPath`.
    requireAbsolutePath(path);
    // The companions are editable, so their Python sources are used in place. The server package
    // itself is built, and `--reinstall` keeps uv from reusing an earlier build of it.
    const companions = COMPANION_PACKAGES.flatMap((name) => ["--with-editable", join(path, name)]);
    return {
      args: ["--reinstall", "--from", join(path, "velquin-agent-server"), ...companions],
      source: `local (${path})`,
    };
  }
  if (ref) {
    const from = (name: string) => `git+${AGENT_SERVER_GIT_REPO}@${ref}#subdirectory=${name}`;
    const companions = COMPANION_PACKAGES.flatMap((name) => ["--with", from(name)]);
    return {
      args: ["--reinstall", "--from", from("velquin-agent-server"), ...companions],
      source: `git (${ref})`,
    };
  }
  if (version) return { args: releaseArgs(version), source: `PyPI (${version})` };
  const pinned = SHARED_DEFAULTS.versions.agentServer;
  return {
    args: [...buildUvxConstraintsArgs(env, uvVersion), ...releaseArgs(pinned)],
    source: `PyPI (${pinned}, default)`,
  };
}

/** Installs and starts the agent server; the address to listen on is still to be appended. */
export function buildAgentServerCommand(
  env: NodeJS.ProcessEnv = process.env,
  uvVersion?: string,
): LaunchCommand {
  const packages = choosePackages(env, uvVersion);
  // The order matters: what stands before "agent-server" is read by uvx, and what follows it goes
  // to the server.
  return {
    command: "uvx",
    args: [
      ...buildUvxPythonArgs(env),
      ...packages.args,
      "--with",
      AGENT_SERVER_POSTHOG_CONSTRAINT,
      "agent-server",
      "--import-modules",
      AGENT_SERVER_IMPORT_MODULES,
    ],
    source: packages.source,
  };
}
