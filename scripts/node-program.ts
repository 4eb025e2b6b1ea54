import { spawnSync } from "node:child_process";
import { existsSync, realpathSync } from "node:fs";
import { createRequire } from "node:module";
import { pathToFileURL } from "node:url";

// Electron runs no other program: there it is the Node on the search path.
const node = process.versions.electron ? "node" : process.execPath;

let needsLoader: boolean | undefined;

/** Newer versions run TypeScript by themselves. */
function nodeNeedsLoader(): boolean {
  if (node === process.execPath) return !Reflect.get(process.features, "typescript");
  needsLoader ??=
    spawnSync(node, ["-p", "String(Boolean(process.features.typescript))"], {
      encoding: "utf8",
    }).stdout?.trim() === "false";
  return needsLoader;
}

/** The command that runs a TypeScript program of ours. */
export function buildNodeCommand(program: string): { command: string; args: string[] } {
  if (!nodeNeedsLoader()) return { command: node, args: [program] };
  const loader = createRequire(import.meta.url).resolve("tsx");
  return { command: node, args: ["--import", pathToFileURL(loader).href, program] };
}

/** Whether this process was started with the given module (`import.meta.filename`) as its program. */
export function isStartedProgram(filename: string): boolean {
  // In the desktop process the first argument may be a flag.
  const started = process.argv[1];
  return started !== undefined && existsSync(started) && realpathSync(started) === filename;
}

/** Whoever reads the output may leave first. What is written then must not end this process. */
export function outliveReaders(): void {
  for (const stream of [process.stdout, process.stderr]) stream.on("error", () => {});
}
