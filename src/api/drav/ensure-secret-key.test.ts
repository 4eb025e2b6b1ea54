/*
 * Runs the key script as a child of a small Python process and judges by the printed lines whether
 * the script asked for a restart and whether its parent lived on. All starts share one temporary
 * directory, so their order matters: the second writes the config file that the third has to find.
 */
import { execFile, spawnSync } from "node:child_process";
import { mkdtemp, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { expect, onTestFinished, test } from "vitest";

const SCRIPT = join(import.meta.dirname, "ensure-secret-key.py");

/** An agent server by its name, which runs the script, tells what that printed, and goes on a while. */
const SERVER = `
import ctypes, subprocess, sys, time
ctypes.CDLL(None).prctl(15, b"velquin-agent-server")
answer = subprocess.run([sys.executable, sys.argv[1]], capture_output=True, text=True).stdout
print(answer, flush=True)
time.sleep(60 if "restarting" in answer else 1.5)
print("goes on")
`;

// Sandboxes run Linux.
const isPossible = process.platform === "linux" && spawnSync("python3", ["--version"]).status === 0;

test.runIf(isPossible)("restarts only a server that has to read its first key", async () => {
  const directory = await mkdtemp(join(tmpdir(), "sandbox-"));
  onTestFinished(() => rm(directory, { recursive: true, maxRetries: 5 }));
  async function start(variables: Record<string, string> = {}) {
    // Nothing but PATH is passed on, so a key in the machine's own environment can't change the
    // outcome.
    const env = { PATH: process.env.PATH, ...variables };
    const options = { cwd: directory, env };
    const run = promisify(execFile)("python3", ["-c", SERVER, SCRIPT], options);
    // A process that gets killed rejects the promise, but the rejection still carries what was
    // printed until then.
    const { stdout } = await run.catch((failure: { stdout: string }) => failure);
    return stdout.split("\n").filter(Boolean);
  }

  expect(await start({ VQ_SECRET_KEY: "has one" })).toEqual(["ready", "goes on"]);
  // Without "goes on", the process ended during its sleep.
  expect(await start()).toEqual(["restarting"]);
  const config = join(directory, "workspace/velquin_agent_server_config.json");
  const written = await readFile(config, "utf8");
  expect(JSON.parse(written)).toEqual({ secret_key: expect.stringMatching(/^[0-9a-f]{64}$/) });
  expect(await start()).toEqual(["ready", "goes on"]);
  // The same text as before shows that an existing key is kept.
  expect(await readFile(config, "utf8")).toBe(written);
});
