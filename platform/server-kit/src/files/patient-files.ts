import { execFile } from "node:child_process";
import * as files from "node:fs";
import * as promises from "node:fs/promises";
import { devNull } from "node:os";
import { setTimeout as sleep } from "node:timers/promises";
import { promisify } from "node:util";
import { hasCode } from "../has-code.ts";
import { ApiError } from "../http/route.ts";

/** What is said when this process, or the whole machine, may open no more files. */
const SHORTAGES = ["EMFILE", "ENFILE", "ERR_WORKER_INIT_FAILED"];
const PATIENCE_MS = 30_000;
const PAUSE_MS = 200;

const isShortage = (error: unknown): boolean => SHORTAGES.some((code) => hasCode(error, code));

const tooManyFiles = () =>
  new ApiError(
    503,
    "Too many files are open, and none has become free. End agents and programs that you don't need. If that isn't enough, raise the limit for open files (ulimit -n) and start Agent Tavrel again.",
  );

/**
 * Opens or starts something as soon as there are files for it. Give it only that: what has been done
 * before the shortage would be done twice.
 */
export async function onceFilesAreFree<Result>(open: () => Promise<Result>): Promise<Result> {
  const givesUpAt = Date.now() + PATIENCE_MS;
  for (;;) {
    try {
      return await open();
    } catch (error) {
      if (!isShortage(error)) throw error;
      if (Date.now() > givesUpAt) throw tooManyFiles();
    }
    await sleep(PAUSE_MS);
  }
}

/** For what doesn't tell why it fails then, such as to look up the address of a host. */
export const untilFileIsFree = (signal?: AbortSignal): Promise<void> =>
  onceFilesAreFree(async () => {
    signal?.throwIfAborted();
    const file = await promises.open(devNull);
    await file.close();
  });

/** Kept open for work that can't wait without holding up everybody: it gets this one's place. */
let reserve: number | null = null;

function keepReserve(): void {
  try {
    reserve ??= files.openSync(devNull, "r");
  } catch {
    // The next call tries it again.
  }
}
keepReserve();

function withReserve<Result>(work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    if (!isShortage(error)) throw error;
  }
  if (reserve !== null) files.closeSync(reserve);
  reserve = null;
  try {
    return work();
  } catch (error) {
    throw isShortage(error) ? tooManyFiles() : error;
  } finally {
    keepReserve();
  }
}

type Work<Result> = (...given: never[]) => Result;

const patient = <Open extends Work<Promise<unknown>>>(open: Open) =>
  ((...given) => onceFilesAreFree(() => open(...given))) as Open;
const urgent = <Open extends Work<unknown>>(open: Open) =>
  ((...given) => withReserve(() => open(...given))) as Open;

// Like those of Node, which fail at once for want of a free file. An agent would end with that.
export const open = patient(promises.open);
export const readdir = patient(promises.readdir);
export const readFile = patient(promises.readFile);
export const writeFile = patient(promises.writeFile);
export const runFile = patient(promisify(execFile));
export const appendFileSync = urgent(files.appendFileSync);
export const readFileSync = urgent(files.readFileSync);
export const truncateSync = urgent(files.truncateSync);
export const writeFileSync = urgent(files.writeFileSync);
