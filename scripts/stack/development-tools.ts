/*
 * Checks that the command line tools of the web UI are installed, words the advice for a failed
 * start, and builds the command that runs a package script. The validation asks for the missing
 * tools first and throws the finished advice if there are any. Directory, platform, environment
 * and runtime are parameters with defaults from the current process, so a caller can ask about
 * another system without being on it.
 */
import { existsSync } from "node:fs";
import { join } from "node:path";

/** What the web UI's scripts run; the package manager puts them into a folder of its own. */
const FRONTEND_TOOLS = ["react-router", "tsx"];

export function formatMissingUvxGuidance(directory = process.cwd()): string {
  return [
    "Failed to start uvx. Make sure uv is installed and on your PATH.",
    "",
    "To fix this:",
    "1. Install uv:",
    "   curl -LsSf https://astral.sh/uv/install.sh | sh",
    "2. Make sure the uv bin dir is on your PATH:",
    '   export PATH="$HOME/.local/bin:$PATH"',
    "   command -v uvx",
    "",
    "Need Windows or another install method? https://docs.astral.sh/uv/getting-started/installation/",
    `See the local Quickstart for details: ${join(directory, "README.md")}`,
    "",
    "Other options:",
    "- npm run dev:frontend   # use an already running backend",
    "- npm run dev:mock       # run the frontend with mock APIs",
  ].join("\n");
}

export function getMissingFrontendDependencyBins(
  directory = process.cwd(),
  platform: NodeJS.Platform = process.platform,
): string[] {
  // On Windows npm writes several starters for one tool, such as tsx, tsx.cmd and tsx.ps1. Finding
  // one of them is enough.
  const suffixes = platform === "win32" ? ["", ".cmd", ".ps1"] : [""];
  const isInstalled = (name: string) =>
    suffixes.some((suffix) => existsSync(join(directory, "node_modules", ".bin", name + suffix)));
  return FRONTEND_TOOLS.filter((name) => !isInstalled(name));
}

export function formatMissingFrontendDependenciesGuidance(
  missing: string[],
  directory = process.cwd(),
): string {
  return [
    "Frontend dependencies are not installed or are incomplete.",
    "",
    `Missing npm binaries: ${missing.join(", ")}`,
    "",
    "Run this from the repository root:",
    "  npm ci",
    "",
    `Repository root: ${directory}`,
  ].join("\n");
}

export function validateFrontendDependencies(
  directory = process.cwd(),
  platform: NodeJS.Platform = process.platform,
): void {
  // All missing tools are collected before throwing, so a single message names them together.
  const missing = getMissingFrontendDependencyBins(directory, platform);
  if (missing.length > 0) {
    throw new Error(formatMissingFrontendDependenciesGuidance(missing, directory));
  }
}

/** Runs a named script of the web UI's package manifest. */
export function buildPackageScriptCommand(
  script: string,
  platform: NodeJS.Platform = process.platform,
  env: NodeJS.ProcessEnv = process.env,
  runtime = process.execPath,
): { command: string; args: string[] } {
  if (platform === "win32") {
    // npm is a batch file there, which only the command interpreter can start.
    return { command: env.ComSpec || "cmd.exe", args: ["/d", "/s", "/c", "npm", "run", script] };
  }
  // npm sets this variable for the scripts that it runs. Starting that same npm file through Node
  // keeps the version of npm and does not depend on PATH; the bare npm below is for a launcher
  // that was started in another way.
  if (env.npm_execpath) {
    return {
      command: env.npm_node_execpath || runtime,
      args: [env.npm_execpath, "run", script],
    };
  }
  return { command: "npm", args: ["run", script] };
}
