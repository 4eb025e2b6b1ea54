import { spawnSync, type ChildProcess, type SpawnOptions } from "node:child_process";
import { setTimeout as pause } from "node:timers/promises";
import { outliveReaders } from "./node-program.ts";
import { hasCode } from "./stack/errors.ts";

/** How long a service may take for an orderly stop. */
export const STOP_MS = 3000;
const LOOK_MS = 20;

export type StopSignal = "SIGINT" | "SIGTERM" | "SIGKILL";
type ChildState = Pick<ChildProcess, "exitCode" | "signalCode">;

export function isProcessRunning(child: ChildState): boolean {
  return child.exitCode === null && child.signalCode === null;
}

/**
 * Every service leads a process group, so that a signal reaches the server behind its wrapper. No
 * shell reads the arguments: ">=" in a requirement is no redirection.
 */
export function getProcessTreeSpawnOptions<Options extends SpawnOptions>(
  options: Options,
): Options & { shell: false; detached: boolean } {
  return { ...options, shell: false, detached: process.platform !== "win32" };
}

function findWindowsCommand(command: string): string | null {
  const { status, stdout } = spawnSync("where.exe", [command], {
    encoding: "utf8",
    windowsHide: true,
  });
  if (status !== 0) return null;
  return stdout.split(/\r?\n/).find(Boolean)?.trim() || null;
}

/** Windows starts a bare command name only through a shell; its full path needs none. */
export function resolveWindowsCommand(
  command: string,
  platform: NodeJS.Platform = process.platform,
  lookup = findWindowsCommand,
): string {
  if (platform !== "win32" || /[\\/]/.test(command)) return command;
  return lookup(command) ?? command;
}

/** Signals a running service with everything that it started; false when it has already ended. */
export function signalProcessTree(child: ChildProcess, signal: StopSignal): boolean {
  if (!isProcessRunning(child)) return false;
  if (child.pid === undefined) return child.kill(signal);
  if (process.platform !== "win32") {
    try {
      return process.kill(-child.pid, signal);
    } catch (error) {
      if (hasCode(error, "ESRCH")) return false;
      throw error;
    }
  }
  // A console tree knows no graceful stop. A non-zero status means that the tree has already gone.
  const { error } = spawnSync("taskkill", ["/pid", String(child.pid), "/t", "/f"], {
    stdio: "ignore",
    windowsHide: true,
  });
  return error ? child.kill(signal) : true;
}

/**
 * Signals what an ended service has left running in its process group: a wrapper that dies alone
 * leaves its server behind, which would hold the port.
 */
export function signalOrphans(child: ChildProcess, signal: StopSignal | 0): boolean {
  if (process.platform === "win32" || child.pid === undefined) return false;
  try {
    return process.kill(-child.pid, signal);
  } catch {
    return false;
  }
}

/** Reaches whatever a program has started, also when the program itself has already ended. */
export function signalGroup(child: ChildProcess, signal: StopSignal): boolean {
  return signalProcessTree(child, signal) || signalOrphans(child, signal);
}

/**
 * Resolves once nothing is left of these services and of what they have started, or when the time for
 * an orderly stop is up.
 */
export async function waitForGroupsToEnd(services: ChildProcess[]): Promise<void> {
  const deadline = Date.now() + STOP_MS;
  const isLeft = (child: ChildProcess) =>
    child.pid !== undefined && (isProcessRunning(child) || signalOrphans(child, 0));
  for (let left = true; left && Date.now() < deadline;) {
    left = services.some(isLeft);
    // Also after the end of the last one: its last words are still to be read.
    await pause(LOOK_MS);
  }
}

export function isProcessIdInUse(id: number): boolean {
  try {
    return process.kill(id, 0);
  } catch (error) {
    // Somebody else's.
    return hasCode(error, "EPERM");
  }
}

/** What a service gets: the launcher's own environment with its entries laid over it. */
export function buildServiceEnv(env?: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  // The token signs in to the provider of managed agents, and every agent's shell could read it.
  return { ...process.env, DRAV_TOKEN: undefined, ...env };
}

/** Calls back when somebody wants this program to stop. */
export function onStopRequest(stop: (signal: "SIGINT" | "SIGTERM") => void): void {
  process.on("SIGINT", () => stop("SIGINT"));
  // A server that got the hang-up itself would end without its orderly stop.
  for (const signal of ["SIGTERM", "SIGHUP"]) process.on(signal, () => stop("SIGTERM"));
  // Whoever stops the program that passes signals on to this one means this one.
  process.once("disconnect", () => stop("SIGTERM"));
  // A terminal that was closed must not cut the stop short.
  outliveReaders();
}

export function createShutdownHookRegistry(onError?: (error: unknown) => void) {
  const hooks = new Set<() => void>();
  /** Returns what takes the hook out again. */
  const add = (hook: () => void) => {
    hooks.add(hook);
    return () => {
      hooks.delete(hook);
    };
  };
  const run = () => {
    for (const hook of hooks) {
      try {
        hook();
      } catch (error) {
        onError?.(error);
      }
    }
  };
  return { add, run };
}
