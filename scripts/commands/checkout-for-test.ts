/*
 * Makes a throwaway folder with the packed application in it and starts command scripts there as
 * child processes. A test calls prepareCheckout once, may put substitute programs in front of the
 * machine's through addProgram, and then awaits run for the final status and output, or uses start
 * to follow a child that is still going.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { onTestFinished } from "vitest";
import { packApplication } from "../stack/launches-for-test.ts";

/** For tests: a copy of what the commands read and write, in which they run as their users run them. */
export async function prepareCheckout() {
  const folder = await mkdtemp(join(tmpdir(), "tavrel-commands-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  await packApplication(folder);
  const programs = join(folder, "programs");
  const temporary = join(folder, "temporary");
  await mkdir(programs);
  await mkdir(temporary);

  // The caller's env is spread last, so it can replace even PATH and TMPDIR.
  const start = (command: string, words: string[] = [], env: NodeJS.ProcessEnv = {}) => {
    const child = spawn(
      process.execPath,
      ["--import", "tsx", join("scripts", "commands", `${command}.ts`), ...words],
      {
        cwd: folder,
        env: {
          ...process.env,
          PATH: [programs, process.env.PATH].join(delimiter),
          TMPDIR: temporary,
          ...env,
        },
        stdio: ["ignore", "pipe", "pipe"],
      },
    );
    let output = "";
    for (const stream of [child.stdout, child.stderr]) {
      stream.setEncoding("utf8").on("data", (text: string) => (output += text));
    }
    // Waits for "close" and not "exit", since the pipes can still hold text when the process
    // exits. The status is null if a signal ended the child.
    const ended = once(child, "close").then(([status]: number[]) => ({ status, output }));
    return { child, ended, readOutput: () => output };
  };

  return {
    folder,
    temporary,
    start,
    run: (...call: Parameters<typeof start>) => start(...call).ended,
    /** Puts a program before those of the machine. */
    addProgram: (name: string, script: string) =>
      writeFile(join(programs, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 }),
  };
}
