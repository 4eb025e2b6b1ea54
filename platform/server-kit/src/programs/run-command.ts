import { spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync } from "node:fs";
import { constants } from "node:os";
import type { Readable } from "node:stream";
import { StringDecoder } from "node:string_decoder";
import { setTimeout as sleep } from "node:timers/promises";
import type { SecretMask } from "../secrets/secret-mask.ts";
import { withoutStackKeys } from "../secrets/stack-keys.ts";
import { boundedOutput } from "./bounded-output.ts";
import { COMMAND_MARK, endWithServer, SERVER_ID } from "./end-with-server.ts";
import { launch } from "./launch.ts";

export type CommandOptions = {
  command: string;
  cwd: string;
  /** Laid over this server's own environment, from which its keys are taken out. */
  env: Record<string, string>;
  timeoutMs: number;
  /** Ends the command, and later whatever it has left running in the background. */
  signal: AbortSignal;
  /** For each of the two outputs. What is longer is cut in the middle, with a note. */
  maxOutputBytes: number;
  /** Hides the secrets in the result, before a cut could leave a part of one. */
  mask?: SecretMask;
  onOutput?: (text: string, stream: "stdout" | "stderr") => void;
  /** What the command reads from its standard input; nothing by default. */
  input?: string;
};

export type CommandResult = {
  /** -1 when the time-out or the signal has ended the command. */
  exitCode: number;
  stdout: string;
  stderr: string;
  /** The number of the process group, when the command has left something running in it. */
  runningGroup: number | null;
};

/** What ends a process group, and how long it then gets: time to clean up, and time to die. */
const ENDINGS = [
  ["SIGTERM", 500],
  ["SIGKILL", 100],
] as const;
/** A background process may hold the pipes open for ever: the last output comes within this time. */
const LAST_OUTPUT_MS = 100;

const SHELL = existsSync("/bin/bash") ? "/bin/bash" : true;

/**
 * Runs a command in a shell and in a process group of its own, which ends with this server at the
 * latest. Resolves when the shell has ended; after a time-out or an abort only once the whole group
 * is gone.
 */
export async function runCommand(options: CommandOptions): Promise<CommandResult> {
  const { command, cwd, env, timeoutMs, signal, onOutput, input = "" } = options;
  const start = () => {
    signal.throwIfAborted();
    return spawn(command, {
      cwd,
      env: { ...withoutStackKeys(process.env), ...env, [COMMAND_MARK]: SERVER_ID },
      shell: SHELL,
      detached: process.platform !== "win32",
    });
  };
  const child = await launch(start).catch((error: unknown) => {
    if (signal.aborted) return null;
    throw existsSync(cwd) ? error : new Error(`The folder ${cwd} does not exist.`);
  });
  if (!child) return { exitCode: -1, stdout: "", stderr: "", runningGroup: null };
  const { pid } = child;
  const letGo = endWithServer(pid);

  const closed = once(child, "close");
  const exited = once(child, "exit");
  const stdout = collect(child.stdout, options, (text) => onOutput?.(text, "stdout"));
  const stderr = collect(child.stderr, options, (text) => onOutput?.(text, "stderr"));
  // A command that does not read its input is no failure.
  child.stdin.on("error", () => {}).end(input);

  let ending: Promise<void> | undefined;
  const end = () => {
    ending ??= endGroup(pid);
  };
  signal.addEventListener("abort", end, { once: true });
  const timer = setTimeout(end, timeoutMs);
  const [code, signalName] = (await exited) as [number | null, NodeJS.Signals | null];
  clearTimeout(timer);
  await ending;
  await Promise.race([closed, sleep(LAST_OUTPUT_MS)]);
  stdout.stop();
  stderr.stop();
  forgetWhenGone(pid, () => {
    signal.removeEventListener("abort", end);
    letGo();
  });

  const exitCode = code ?? 128 + (signalName ? constants.signals[signalName] : 0);
  return {
    exitCode: ending ? -1 : exitCode,
    stdout: stdout.text(),
    stderr: stderr.text(),
    runningGroup: isRunning(pid) ? pid : null,
  };
}

function collect(
  source: Readable,
  { maxOutputBytes, mask }: Pick<CommandOptions, "maxOutputBytes" | "mask">,
  onText: (text: string) => void,
) {
  const output = boundedOutput(maxOutputBytes);
  const decoder = new StringDecoder("utf8");
  const masked = mask?.stream();
  const take = (chunk: Buffer) => {
    const text = decoder.write(chunk);
    output.add(masked ? Buffer.from(masked.write(text)) : chunk);
    onText(text);
  };
  source.on("data", take);
  return {
    text: (): string => {
      if (masked) output.add(Buffer.from(masked.end()));
      return output.text();
    },
    // Goes on reading, because a background process would fail on a pipe that nobody reads.
    stop: () => source.off("data", take).resume(),
  };
}

/** Keeps the hold on a group that lives on, but not on a number that others may get. */
export function forgetWhenGone(pid: number, forget: () => void): void {
  if (!isRunning(pid)) return forget();
  setTimeout(() => forgetWhenGone(pid, forget), 1000).unref();
}

export async function endGroup(pid: number): Promise<void> {
  for (const [name, patienceMs] of ENDINGS) {
    signalGroup(pid, name);
    for (let waited = 0; waited < patienceMs; waited += 10) {
      if (!isRunning(pid)) return;
      await sleep(10);
    }
  }
}

/** Tells whether something of a process group is left. */
export const isRunning = (pid: number): boolean => signalGroup(pid, 0);

/** Tells whether there is such a group. */
function signalGroup(pid: number, name: NodeJS.Signals | 0): boolean {
  if (process.platform === "win32") {
    // Windows has no groups; the tree is found through the shell as long as that one lives.
    if (name !== 0) spawn("taskkill", ["/pid", String(pid), "/T", "/F"], { stdio: "ignore" });
    return false;
  }
  try {
    return process.kill(-pid, name);
  } catch {
    return false;
  }
}
