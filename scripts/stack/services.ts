import {
  spawn,
  type ChildProcess,
  type SpawnOptionsWithStdioTuple,
  type StdioNull,
  type StdioPipe,
} from "node:child_process";
import {
  buildServiceEnv,
  createShutdownHookRegistry,
  getProcessTreeSpawnOptions,
  isProcessRunning,
  resolveWindowsCommand,
  signalGroup,
  signalOrphans,
  STOP_MS,
  waitForGroupsToEnd,
} from "../dev-process-utils.ts";
import { fileLog } from "../logger.ts";
import { endWithLauncher, forgetGroup } from "./end-with-launcher.ts";
import { messageOf } from "./errors.ts";
import { c, logError, logService } from "./launcher-log.ts";
import { readLines } from "./read-lines.ts";
import { waitForAnswer } from "./wait-for-answer.ts";

export type ServiceLogListener = (
  name: string,
  line: string,
  level: "stdout" | "stderr" | "error",
) => void;

/** What a supervisor hands to the function that starts its service. */
export type ServiceHooks = { onUnexpectedExit?: (reason: string) => void };

export type OnStackFailure = (error: Error) => void;

type ServiceOptions = ServiceHooks & {
  /** Laid over the launcher's own environment. */
  env?: NodeJS.ProcessEnv;
  cwd?: string;
  color?: string;
  parseLogLine?: (line: string) => { text: string; color: string } | null;
};

// One stack a process: what follows is shared by everything that starts or stops services.
const processes = new Map<string, ChildProcess>();
/** Dead services that have left something behind, which is being stopped. */
const orphaned = new Set<ChildProcess>();
/** Processes that the launcher itself is stopping. */
const expectedServiceExits = new WeakSet<ChildProcess>();
/** Raised by every stop; a supervisor that remembers an older value stands down. */
let serviceStopGeneration = 0;
let shuttingDown = false;
let serviceLogListener: ServiceLogListener | null = null;

const shutdownHooks = createShutdownHookRegistry((error) =>
  logService("cleanup", `Cleanup hook failed: ${messageOf(error)}`, c.yellow),
);

/** Adds what has to run once the services have stopped; returns what takes it out again. */
export const registerShutdownHook = shutdownHooks.add;

export function isShuttingDown(): boolean {
  return shuttingDown;
}

export function setServiceLogListener(listener?: ServiceLogListener | null): void {
  serviceLogListener = typeof listener === "function" ? listener : null;
}

const emitServiceLog: ServiceLogListener = (name, line, level) => {
  try {
    serviceLogListener?.(name, line, level);
  } catch {
    // A faulty listener must not stop the stack.
  }
};

/** Stops what a dead service left behind: nobody else would, and it may hold the port. */
function stopOrphans(child: ChildProcess): void {
  if (!signalOrphans(child, "SIGTERM")) return forgetGroup(child);
  orphaned.add(child);
  setTimeout(() => {
    orphaned.delete(child);
    signalOrphans(child, "SIGKILL");
    forgetGroup(child);
  }, STOP_MS).unref();
}

export function spawnService(
  name: string,
  command: string,
  args: string[],
  { env, cwd, color, parseLogLine, onUnexpectedExit }: ServiceOptions = {},
): ChildProcess {
  const options: SpawnOptionsWithStdioTuple<StdioNull, StdioPipe, StdioPipe> = {
    cwd,
    env: buildServiceEnv(env),
    stdio: ["ignore", "pipe", "pipe"],
  };
  const child = spawn(resolveWindowsCommand(command), args, getProcessTreeSpawnOptions(options));
  processes.set(name, child);
  endWithLauncher(child);

  const showLines = (stream: "stdout" | "stderr", streamColor?: string) => {
    readLines(child[stream], (line) => {
      const parsed = parseLogLine?.(line);
      logService(name, parsed?.text ?? line, parsed?.color ?? streamColor);
      emitServiceLog(name, line, stream);
    });
  };
  showLines("stdout", color);
  showLines("stderr", c.yellow);

  const isExpected = () => shuttingDown || expectedServiceExits.has(child);
  const leave = (failure: string | null) => {
    processes.delete(name);
    if (isExpected()) return;
    stopOrphans(child);
    if (failure) onUnexpectedExit?.(failure);
  };
  child.on("error", (error) => {
    logError(`${name} failed to start: ${error.message}`);
    emitServiceLog(name, `failed to start: ${error.message}`, "error");
    leave(error.message);
  });
  child.once("exit", (code, signal) => {
    if (code && !isExpected()) {
      logService(name, `Exited with code ${code}`, c.red);
      emitServiceLog(name, `exited with code ${code}`, "error");
    }
    leave(signal ? `signal ${signal}` : code ? String(code) : null);
  });
  return child;
}

/** Waits until the address answers with success; gives up early on a process that has ended. */
export async function waitForService(
  name: string,
  address: string,
  timeoutMs = 30_000,
  child?: ChildProcess,
): Promise<boolean> {
  const isPointless = () => child !== undefined && !isProcessRunning(child);
  const { isReady, lastError } = await waitForAnswer(address, timeoutMs, isPointless);
  if (isReady) {
    logService(name, `Ready at ${address}`, c.green);
  } else if (!isPointless()) {
    const seconds = Math.round(timeoutMs / 1000);
    logService(name, `Timeout waiting for ${address} after ${seconds}s`, c.red);
    if (lastError) logService(name, `Last error: ${lastError}`, c.dim);
  }
  return isReady;
}

async function failStack(message: string, onFailure: OnStackFailure): Promise<void> {
  logError(message);
  await stopServices();
  // Whoever has asked for a stop meanwhile gets that one.
  if (!shuttingDown) onFailure(new Error(message));
}

/** Keeps a service running: restarts it a few times over the stack's life, then stops the stack. */
export function superviseService(
  name: string,
  start: (hooks: ServiceHooks) => void,
  {
    onFailure,
    maxRestarts = 3,
    restartDelayMs = 1000,
  }: { onFailure: OnStackFailure; maxRestarts?: number; restartDelayMs?: number },
): void {
  const generation = serviceStopGeneration;
  let restarts = 0;
  const isStopped = () => shuttingDown || serviceStopGeneration !== generation;
  const launch = () => {
    if (!isStopped()) start({ onUnexpectedExit });
  };
  const onUnexpectedExit = (reason: string) => {
    if (isStopped()) return;
    if (restarts < maxRestarts) {
      restarts += 1;
      logService(name, `Restarting (${restarts}/${maxRestarts})...`, c.yellow);
      setTimeout(launch, restartDelayMs);
      return;
    }
    void failStack(
      `The ${name} exited ${maxRestarts + 1} times (last: ${reason}). Its [${name}] log lines show why.`,
      onFailure,
    );
  };
  launch();
}

function describeExit({ exitCode, signalCode }: ChildProcess): string {
  return signalCode ? `signal ${signalCode}` : `code ${exitCode}`;
}

/**
 * Tells when the agent server ends, also with a code of 0. Nobody restarts it, since that would not
 * bring the agents' work back, and the page alone cannot say what has happened.
 */
export function reportAgentServerEnd(child: ChildProcess): void {
  child.once("exit", () => {
    if (shuttingDown || expectedServiceExits.has(child)) return;
    const message = `The agent server has ended (${describeExit(child)}), and its agents with it. Its [agent-server] log lines show why. Stop the stack (Ctrl+C in its terminal) and start it again.`;
    logError(message);
    emitServiceLog("agent-server", message, "error");
  });
}

/**
 * Reports an automation backend that dies before it is healthy: the stack would stay up with its
 * automation pages silently unavailable. One that only takes long is left alone. Tells whether the
 * stack goes on.
 */
export async function watchAutomationStartup(
  { autoBackendPort }: { autoBackendPort: number },
  child: ChildProcess,
  timeoutMs: number,
  onFailure: OnStackFailure,
): Promise<boolean> {
  const generation = serviceStopGeneration;
  const address = `http://127.0.0.1:${autoBackendPort}/api/automation/health`;
  if (await waitForService("automation", address, timeoutMs, child)) return true;
  if (shuttingDown || serviceStopGeneration !== generation) return false;
  if (isProcessRunning(child)) return true;
  await failStack(
    `The automation backend exited during startup (${describeExit(child)}). Its [automation] log lines show why.`,
    onFailure,
  );
  return false;
}

function signalService(name: string, child: ChildProcess, signal: "SIGTERM" | "SIGKILL"): void {
  try {
    signalGroup(child, signal);
  } catch (error) {
    logService(name, `Could not be stopped: ${messageOf(error)}`, c.red);
  }
}

/** Stops every service with all that it started. */
export async function stopServices(): Promise<void> {
  serviceStopGeneration += 1;
  const stopping = [...processes];
  for (const [, child] of stopping) expectedServiceExits.add(child);
  for (const [name, child] of stopping) {
    logService(name, "Stopping...", c.dim);
    signalService(name, child, "SIGTERM");
  }
  await waitForGroupsToEnd([...stopping.map(([, child]) => child), ...orphaned]);
  for (const [name, child] of stopping) {
    if (isProcessRunning(child)) logService(name, "Force stopping...", c.dim);
    signalService(name, child, "SIGKILL");
    forgetGroup(child);
  }
  for (const child of orphaned) signalOrphans(child, "SIGKILL");
}

// Services lead process groups of their own and would outlive a launcher that fails.
process.on("exit", () => {
  for (const [name, child] of processes) signalService(name, child, "SIGTERM");
});

/** Answers a request to end the process: the services first, then the hooks, then the process. */
export async function shutdown(): Promise<void> {
  if (shuttingDown) return;
  shuttingDown = true;
  console.log(`\n${c.yellow}Shutting down...${c.reset}`);
  fileLog("info", "Shutting down...");
  await stopServices();
  shutdownHooks.run();
  process.exit(0);
}
