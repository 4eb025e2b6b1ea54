import { spawn, type ChildProcess, type SpawnOptions } from "node:child_process";
import { mkdirSync } from "node:fs";
import {
  buildServiceEnv,
  getProcessTreeSpawnOptions,
  onStopRequest,
  resolveWindowsCommand,
  signalGroup,
  waitForGroupsToEnd,
  type StopSignal,
} from "../dev-process-utils.ts";
import { fileLog } from "../logger.ts";
import type { LaunchCommand } from "./agent-server-command.ts";
import { buildAgentServerEnv } from "./agent-server-environment.ts";
import { formatMissingUvxGuidance } from "./development-tools.ts";
import { endWithLauncher } from "./end-with-launcher.ts";
import { messageOf } from "./errors.ts";
import type { SafeDevConfig } from "./safe-dev-config.ts";
import { listAgentServerDirectories } from "./state-directory.ts";
import { waitForAnswer } from "./wait-for-answer.ts";

const READY_MS = 30_000;

// One stack a process.
const programs: ChildProcess[] = [];
let isStopping = false;
let exitStatus: number | undefined;

function report(message: string): void {
  console.error(message);
  fileLog("error", message);
}

function describeStartFailure(command: string, error: Error): string {
  if (!error.message.includes("ENOENT")) return `Failed to start ${command}: ${error.message}`;
  if (command === "uvx") return formatMissingUvxGuidance();
  return `Failed to start ${command}. Make sure it is installed and on your PATH.`;
}

/** Starts a program that writes straight to the terminal, and that ends with this one. */
export function startInTerminal(
  command: string,
  args: string[],
  env?: NodeJS.ProcessEnv,
): ChildProcess {
  const options: SpawnOptions = {
    env: buildServiceEnv(env),
    // Keys reach only the group that the terminal started: offers to press some would be in vain.
    stdio: ["ignore", "inherit", "inherit"],
  };
  const child = spawn(resolveWindowsCommand(command), args, getProcessTreeSpawnOptions(options));
  programs.push(child);
  endWithLauncher(child);
  child.once("error", (error) => report(describeStartFailure(command, error)));
  return child;
}

/** Stops all programs, and then this one. A status that stands before the stop is kept. */
async function stop(signal: StopSignal = "SIGTERM", status?: number): Promise<void> {
  exitStatus ??= status;
  if (isStopping) return;
  isStopping = true;
  for (const child of programs.toReversed()) signalGroup(child, signal);
  await waitForGroupsToEnd(programs);
  for (const child of programs) signalGroup(child, "SIGKILL");
  process.exit(exitStatus ?? 0);
}

/** The stack ends with this program, and as it does. */
export function endStackWith(child: ChildProcess): void {
  // What a signal has ended had no such order from here, unless everything is being stopped.
  child.once("exit", (code) => void stop("SIGTERM", code ?? (isStopping ? 0 : 1)));
  child.once("error", () => void stop("SIGTERM", 1));
}

/** Ends a start that has failed. Whoever watches over this process ends what was started. */
export function failTerminalStack(error: unknown): never {
  report(messageOf(error));
  for (const child of programs) signalGroup(child, "SIGTERM");
  process.exit(1);
}

/**
 * Starts an agent server and returns once it answers. Never returns when a stop was asked for
 * meanwhile: nothing may start after it.
 */
export async function runAgentServer(
  config: SafeDevConfig,
  { command, args }: LaunchCommand,
  vscodeBasePath?: string,
): Promise<ChildProcess> {
  for (const directory of [config.stateDir, ...listAgentServerDirectories(config)]) {
    mkdirSync(directory, { recursive: true });
  }
  const address = ["--host", "127.0.0.1", "--port", String(config.backendPort)];
  const child = startInTerminal(
    command,
    [...args, ...address],
    buildAgentServerEnv(config, { vscodeBasePath }),
  );
  onStopRequest((signal) => void stop(signal));
  const failure = new Promise<never>((_, reject) => {
    child.once("error", reject);
    child.once("exit", (code, signal) =>
      reject(
        new Error(`agent-server exited before startup completed (code=${code}, signal=${signal})`),
      ),
    );
  });
  const url = `${config.backendBaseUrl}/server_info`;
  const answer = waitForAnswer(url, READY_MS);
  const untilStopped = new Promise<never>(() => {});
  try {
    const { isReady } = await Promise.race([failure, answer]);
    if (!isReady) throw new Error(`Timed out waiting for agent-server at ${url}`);
  } catch (error) {
    return isStopping ? await untilStopped : failTerminalStack(error);
  }
  if (isStopping) return untilStopped;
  child.once("exit", (code, signal) => {
    if (isStopping) return;
    report(`agent-server exited unexpectedly with ${signal ?? `code ${code}`}`);
    void stop("SIGTERM", code ?? 1);
  });
  return child;
}
