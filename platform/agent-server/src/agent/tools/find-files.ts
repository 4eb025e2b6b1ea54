import { once } from "node:events";
import { createRequire } from "node:module";
import { Worker } from "node:worker_threads";
import type { GlobOptions } from "tinyglobby";
import { onceFilesAreFree } from "../../../../server-kit/src/files/patient-files.ts";

const PATIENCE_MS = 20_000;

/** As text, it runs from sources and from a build alike. */
const SEARCH = `
const { parentPort, workerData } = require("node:worker_threads");
const { glob } = require(workerData.library);
glob(workerData.pattern, workerData.options).then((names) => parentPort.postMessage(names));`;

const library = createRequire(import.meta.url).resolve("tinyglobby");

/**
 * Finds files by name, in a thread of its own: a pattern with many wildcards can take years for a
 * single name, and would hold up every conversation of this server.
 */
export const findFiles = (
  pattern: string,
  options: GlobOptions,
  signal: AbortSignal,
): Promise<string[]> => onceFilesAreFree(() => search(pattern, options, signal));

async function search(pattern: string, options: GlobOptions, signal: AbortSignal) {
  const workerData = { library, pattern, options };
  const worker = new Worker(SEARCH, { eval: true, execArgv: [], workerData });
  const patience = AbortSignal.timeout(PATIENCE_MS);
  try {
    const stop = AbortSignal.any([signal, patience]);
    const [names] = (await once(worker, "message", { signal: stop })) as [string[]];
    return names;
  } catch (error) {
    if (patience.aborted) {
      throw new Error("The search takes too long. Use fewer wildcards, or a smaller folder.");
    }
    throw error;
  } finally {
    await worker.terminate();
  }
}
