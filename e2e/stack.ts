/*
 * Gives each Playwright worker a stack of its own, run as a child process. withStack makes the
 * surroundings, starts the launcher, waits for answers, lends the stack to the tests and then
 * takes it down. The base address comes from the same stack, so relative addresses in tests lead
 * there.
 */
import { spawn, type ChildProcess } from "node:child_process";
import { rm } from "node:fs/promises";
import { resolve } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { createSurroundings, type Surroundings } from "./create-surroundings.ts";
import { test as base } from "./journey.ts";

const root = resolve(import.meta.dirname, "..");

async function waitUntilReady(address: string, launcher: ChildProcess, output: () => string) {
  // Stays below the fixture's 180 seconds, so that this error, with the collected output, comes
  // before Playwright's own timeout.
  const deadline = Date.now() + 170_000;
  while (Date.now() < deadline) {
    // A launcher that has exited will not answer any more, so the wait ends at once.
    if (launcher.exitCode !== null) break;
    const answer = await fetch(`${address}/server_info`).catch(() => null);
    if (answer?.ok && (await fetch(address)).ok) return;
    await pause(100);
  }
  throw new Error(`The stack did not start.\n${output()}`);
}

async function stop(launcher: ChildProcess) {
  if (launcher.exitCode !== null) return;
  // Listens before the signal is sent, so that the exit cannot be missed.
  const ended = new Promise((resolveEnd) => launcher.once("exit", resolveEnd));
  launcher.kill("SIGTERM");
  await ended;
}

async function withStack(settings: NodeJS.ProcessEnv, run: (stack: Surroundings) => Promise<void>) {
  const surroundings = await createSurroundings();
  const { address, home, environment } = surroundings;
  const lines: string[] = [];
  // The settings are spread last, so they win over a variable of the same name in the
  // surroundings.
  const launcher = spawn(process.execPath, ["--import", "tsx", "scripts/start.ts"], {
    cwd: root,
    env: { ...environment, ...settings },
    stdio: ["ignore", "pipe", "pipe"],
  });
  // Both pipes must be drained, since a child blocks when one is full.
  for (const stream of [launcher.stdout, launcher.stderr]) {
    stream.on("data", (chunk: Buffer) => lines.push(chunk.toString()));
  }
  try {
    await waitUntilReady(address, launcher, () => lines.join(""));
    await run(surroundings);
  } finally {
    await stop(launcher);
    // Removed only once the launcher has ended, as it could still be writing there.
    await rm(home, { recursive: true, force: true, maxRetries: 5 });
  }
}

/** A Playwright test with a running stack of its worker's own. */
export const test = base.extend<object, { stackSettings: NodeJS.ProcessEnv; stack: Surroundings }>({
  /** Environment variables that the stack gets beside those of its surroundings. */
  stackSettings: [{}, { scope: "worker", option: true }],
  stack: [
    async ({ stackSettings }, provide) => withStack(stackSettings, provide),
    { scope: "worker", timeout: 180_000 },
  ],
  baseURL: ({ stack }, provide) => provide(stack.address),
});
