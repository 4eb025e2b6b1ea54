import { chmodSync, existsSync } from "node:fs";
import { delimiter, join } from "node:path";
import { bundledRuntimeCandidates, resolveBundledRuntimeDir } from "./lib/bundled-runtime-dir.ts";

const isWindows = process.platform === "win32";

function prependToPath(directory: string, env: NodeJS.ProcessEnv): void {
  env.PATH = [directory, env.PATH ?? ""].join(delimiter);
}

/** Packaging may drop the execute bit. */
function makeExecutable(directory: string, names: string[]): void {
  if (isWindows) return;
  for (const name of names) {
    try {
      chmodSync(join(directory, name), 0o755);
    } catch {
      // Missing, or in a folder that cannot be written: starting it tells more than we could here.
    }
  }
}

/** Puts the packaged uv first on the search path, for this process and all that it starts. */
export function injectBundledUv(resourcesPath: string, env = process.env): void {
  const directory = resolveBundledRuntimeDir(resourcesPath, "bin");
  if (!directory) {
    const [tagged, flat] = bundledRuntimeCandidates(resourcesPath, "bin");
    console.warn("[desktop] Bundled uv not found — looked in", tagged, "and", flat);
    return;
  }
  const uv = join(directory, isWindows ? "uv.exe" : "uv");
  if (!existsSync(uv)) {
    console.warn("[desktop] Bundled uv not found at", uv);
    return;
  }
  makeExecutable(directory, ["uv", "uvx"]);
  prependToPath(directory, env);
  console.log("[desktop] Injected bundled uv from", directory);
}

/** The same for the script runtime, which runs the stack's own servers and the agents' tools. */
export function injectBundledScriptRuntime(resourcesPath: string, env = process.env): void {
  const consequence =
    "The stack's servers and stdio MCP servers will fail: download the runtime (npm run download-node) and rebuild the application.";
  const root = resolveBundledRuntimeDir(resourcesPath, "node");
  if (!root) {
    const [tagged, flat] = bundledRuntimeCandidates(resourcesPath, "node");
    console.warn(
      `[desktop] Bundled Node not found — looked in ${tagged} and ${flat}. ${consequence}`,
    );
    return;
  }
  const directory = isWindows ? root : join(root, "bin");
  const node = join(directory, isWindows ? "node.exe" : "node");
  if (!existsSync(node)) {
    console.warn(`[desktop] Bundled Node not found at ${node}. ${consequence}`);
    return;
  }
  const modules = isWindows ? join(root, "node_modules") : join(root, "lib", "node_modules");
  const packageManager = join(modules, "npm", "bin", "npm-cli.js");
  if (!existsSync(packageManager)) {
    console.warn(
      `[desktop] Bundled npm not found at ${packageManager}. Tools started through npx will fail, since the incomplete launchers hide any npm of this machine.`,
    );
  }
  makeExecutable(directory, ["node", "npm", "npx"]);
  prependToPath(directory, env);
  console.log("[desktop] Injected bundled Node from", directory);
}
