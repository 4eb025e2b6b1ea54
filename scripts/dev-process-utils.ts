import { spawnSync, type ChildProcess, type SpawnOptions } from "node:child_process";
import { hasCode } from "./stack/errors.ts";

type StopSignal = "SIGTERM" | "SIGKILL";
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
export function signalOrphans(child: ChildProcess, signal: StopSignal): boolean {
  if (process.platform === "win32" || child.pid === undefined) return false;
  try {
    return process.kill(-child.pid, signal);
  } catch {
    return false;
  }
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
