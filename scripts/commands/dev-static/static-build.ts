/*
 * Sees to it that the build folder holds a page, either by running the package's build script or
 * by accepting what an earlier run has left. In both cases index.html is the sign that a page is
 * there. During a shutdown buildFrontend returns without that promise, so its caller has to ask
 * isShuttingDown before using the folder.
 */
import { once } from "node:events";
import { existsSync } from "node:fs";
import { join } from "node:path";
import { buildPageForStack } from "../../build-page.ts";
import { buildPackageScriptCommand } from "../../stack/development-tools.ts";
import type { LauncherConfig } from "../../stack/launcher-config.ts";
import { c, logError, logService, logStep, logSuccess } from "../../stack/launcher-log.ts";
import { failLaunch } from "../../stack/prerequisites.ts";
import { isShuttingDown, spawnService } from "../../stack/services.ts";

export const getBuildDirectory = ({ tavrelPath }: Pick<LauncherConfig, "tavrelPath">) =>
  join(tavrelPath, "build");

function reuseBuild(directory: string): void {
  // Only the presence of the page is checked, not its age, hence the warning about source edits
  // below.
  if (!existsSync(join(directory, "index.html"))) {
    failLaunch("--skip-build was passed but build/ has no page. Run without --skip-build first.");
  }
  logStep("build", "Skipping frontend build (--skip-build)");
  logService("build", `Reusing existing build/ at ${directory}`, c.dim);
  logService(
    "build",
    "Source edits will NOT appear until you run without --skip-build (or `npm run build:app`).",
    c.yellow,
  );
}

async function runBuild({ frontendWorkingDir, tavrelPath }: LauncherConfig): Promise<void> {
  const { command, args } = buildPackageScriptCommand("build:app");
  // Without a frontendWorkingDir the spread adds nothing, so WEBUI_WORKING_DIR isn't set here at
  // all.
  const build = spawnService("build", command, args, {
    cwd: tavrelPath,
    env: {
      // The key reaches the page only with the server's answer, and never lies in a build.
      WEBUI_SESSION_API_KEY: "",
      ...(frontendWorkingDir && { WEBUI_WORKING_DIR: frontendWorkingDir }),
    },
  });
  // once rejects if the process emits "error", for instance because the program can't be started.
  // That becomes null, the same value a build ended by a signal gives.
  const status = await once(build, "exit").then(
    ([code]) => code as number | null,
    () => null,
  );
  // A build ended by the shutdown isn't a failure of its own, so it is neither logged nor turned
  // into an exit status.
  if (status === 0 || isShuttingDown()) return;
  logError(`Build failed with exit code ${status}`);
  // A build that ends with 2 makes the launcher end with 2, and null becomes 1.
  process.exit(status ?? 1);
}

/** Leaves a built page behind, or ends the start. */
export async function buildFrontend(
  config: LauncherConfig,
  { skipBuild }: { skipBuild: boolean },
): Promise<void> {
  const directory = getBuildDirectory(config);
  if (skipBuild) return reuseBuild(directory);
  logStep("build", "Building frontend (npm run build:app)...");
  logService(
    "build",
    "This typically takes 30-60s; cached as build/ for --skip-build reuse",
    c.dim,
  );
  await buildPageForStack(() => runBuild(config));
  if (isShuttingDown()) return;
  // An exit status of 0 doesn't prove that the page was written to this folder.
  if (!existsSync(join(directory, "index.html"))) {
    failLaunch(
      `Build completed but ${directory}/index.html is missing. Did the frontend build write its output somewhere unexpected?`,
    );
  }
  logSuccess("Build complete");
}
