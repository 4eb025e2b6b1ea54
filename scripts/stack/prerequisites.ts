import { spawnSync } from "node:child_process";
import { fileLog } from "../logger.ts";
import { formatMissingUvxGuidance, validateFrontendDependencies } from "./development-tools.ts";
import { hasCode, messageOf } from "./errors.ts";
import { c, logError, logStep, logSuccess } from "./launcher-log.ts";
import { APPLICATION_DIRECTORY } from "./state-directory.ts";

export function commandExists(name: string): boolean {
  const lookup =
    process.platform === "win32"
      ? spawnSync("where.exe", [name], { windowsHide: true })
      : spawnSync("sh", ["-c", 'command -v "$1"', "sh", name]);
  return lookup.status === 0;
}

export function failLaunch(message: string): never {
  logError(message);
  process.exit(1);
}

/** Ends a start that has failed: what the user can mend has a message only. */
export function failStart(error: unknown): never {
  logError(`Fatal error: ${messageOf(error)}`);
  if (error instanceof Error && error.stack && !hasCode(error, "EADDRINUSE")) {
    console.error(`${c.dim}${error.stack}${c.reset}`);
    fileLog("error", error.stack);
  }
  process.exit(1);
}

/** Runs a check; what it throws ends the launch with that message. */
export function requireValid(check: () => void): void {
  try {
    check();
  } catch (error) {
    failLaunch(messageOf(error));
  }
}

/** Ends the launch with what the user can do about it when something is not installed. */
export function checkPrerequisites(needs: {
  uvx: boolean;
  packageManager: boolean;
  frontendDependencies: boolean;
  /** Which of how many steps this is. */
  step?: string;
}): void {
  logStep(needs.step ?? "1/2", "Checking prerequisites...");
  if (needs.uvx) {
    if (!commandExists("uvx")) {
      const guidance = formatMissingUvxGuidance(APPLICATION_DIRECTORY);
      console.error(guidance);
      fileLog("error", guidance);
      process.exit(1);
    }
    logSuccess("uvx found");
  }
  if (needs.packageManager) {
    if (!commandExists("npm")) failLaunch("npm is required but not found");
    logSuccess("npm found");
  }
  if (needs.frontendDependencies) {
    requireValid(() => validateFrontendDependencies(APPLICATION_DIRECTORY));
    logSuccess("frontend dependencies found");
  }
}
