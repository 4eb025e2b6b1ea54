/*
 * Starts a small endless program through the launcher under a shell, as npm would, then stops only
 * the shell and expects the program to end too.
 */
import { spawn } from "node:child_process";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join, relative, resolve } from "node:path";
import { createInterface } from "node:readline";
import { expect, test } from "vitest";

const root = resolve(import.meta.dirname, "..");

function isRunning(pid: number): boolean {
  try {
    // Signal 0 delivers nothing; it throws when no such process exists.
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}

test.skipIf(process.platform === "win32")("a program ends with npm's shell", async () => {
  const folder = await mkdtemp(join(tmpdir(), "tavrel-shell-"));
  const program = join(folder, "program.mjs");
  await writeFile(program, "console.log(process.pid); setInterval(() => {}, 1000);");
  // The trailing `:` gives the shell a further command, so it stays the parent instead of being
  // replaced by Node.
  const command = `"${process.execPath}" scripts/with-dependencies.mjs "${relative(root, program)}"; :`;
  const shell = spawn("/bin/sh", ["-c", command], {
    cwd: root,
    env: { ...process.env, npm_lifecycle_event: "start" },
    stdio: ["ignore", "pipe", "inherit"],
  });
  let pid = Number.NaN;
  // On a fresh checkout it says first that it installs.
  for await (const line of createInterface(shell.stdout)) {
    // Other lines give NaN, which is falsy, so reading goes on.
    pid = Number(line);
    if (pid) break;
  }
  expect(isRunning(pid)).toBe(true);
  shell.kill("SIGTERM");
  // The launcher looks for its parent once a second, so the end comes with a delay.
  await expect.poll(() => isRunning(pid)).toBe(false);
  await rm(folder, { recursive: true });
});
