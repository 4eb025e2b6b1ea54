/*
 * Runs real shell commands through runCommand to check its bounds on output and its hold on
 * process groups. The commands print the number of a background sleep, which the tests then look
 * up with ps to see whether it has ended. They need a Unix shell and ps.
 */
import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { expect, test } from "vitest";
import { runCommand } from "./run-command.ts";

const options = {
  cwd: process.cwd(),
  env: {},
  timeoutMs: 10_000,
  signal: new AbortController().signal,
  maxOutputBytes: 1000,
};

/** A dead process keeps its number for as long as nobody has asked for its exit code. */
function isAlive(pid: string): boolean {
  const { stdout } = spawnSync("ps", ["-o", "stat=", "-p", pid.trim()], { encoding: "utf8" });
  // Empty output means that there is no such process, and a state of Z one that is dead but not
  // yet collected.
  return /^[^Z]/.test(stdout);
}

test("keeps both ends of an output of 100 MB, and little else in memory", async () => {
  const before = process.memoryUsage.rss();
  const command = "echo first; yes 'ä line' | head -c 100000000; echo last; echo oops >&2; exit 3";
  const { exitCode, stdout, stderr } = await runCommand({ ...options, command });
  expect(exitCode).toBe(3);
  // The output has 6 + 100,000,000 + 5 bytes, of which 500 stay at each end: 99,999,011 are left
  // out.
  expect(stdout).toMatch(/^first\nä line\n[^]*\[… 99999\d{3} bytes left out …\][^]*last\n$/);
  expect(stdout.length).toBeLessThan(1100);
  // This character would show that a cut had split an "ä", which takes two bytes.
  expect(stdout).not.toContain("\u{fffd}");
  expect(stderr).toBe("oops\n");
  expect(process.memoryUsage.rss() - before).toBeLessThan(60_000_000);
});

test("ends the whole group when the time is up, even if it does not want to", async () => {
  // An ignored signal stays ignored in the processes that the shell starts, so SIGTERM ends
  // neither and SIGKILL has to follow.
  const command = "trap '' TERM; sleep 60 & echo $!; wait; sleep 60";
  const { exitCode, stdout } = await runCommand({ ...options, command, timeoutMs: 200 });
  expect(exitCode).toBe(-1);
  await expect.poll(() => isAlive(stdout)).toBe(false);
});

test("an abort also ends what a finished command has left in the background", async () => {
  const stop = new AbortController();
  // The shell ends at once while the sleep holds its pipes open, so the result must not wait for
  // them to close.
  const command = "sleep 60 & echo $!";
  const { exitCode, stdout } = await runCommand({ ...options, command, signal: stop.signal });
  expect(exitCode).toBe(0);
  expect(isAlive(stdout)).toBe(true);
  stop.abort();
  await expect.poll(() => isAlive(stdout)).toBe(false);
});

test("a command ends with its server, even if that one is killed", async () => {
  const program = `
    import { runCommand } from ${JSON.stringify(import.meta.resolve("./run-command.ts"))};
    const command = "trap '' TERM; sleep 60 & echo $!; wait";
    const onOutput = (text) => process.stdout.write(text);
    await runCommand({ ...${JSON.stringify(options)}, signal: new AbortController().signal, command, onOutput });`;
  const server = spawn(
    process.execPath,
    ["--import", import.meta.resolve("tsx"), "--input-type=module", "--eval", program],
    { detached: true, stdio: ["ignore", "pipe", "inherit"] },
  );
  // The group is handed to the watcher before any output is collected, so the first output shows
  // that the kill may come.
  const [pid] = await once(server.stdout, "data");
  expect(isAlive(String(pid))).toBe(true);
  // The way the launcher kills it.
  process.kill(-Number(server.pid), "SIGKILL");
  // The command has a group of its own, which the kill does not reach: only the watcher can have
  // ended it.
  await expect.poll(() => isAlive(String(pid))).toBe(false);
});
