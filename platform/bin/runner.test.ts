/*
 * Starts the `uvx` of this folder as a real process and checks its exit code and output. The
 * search path names this folder first and then one with a small shell script, which plays the
 * installed program when the runner hands over.
 */
import { spawn, type ChildProcess } from "node:child_process";
import { once } from "node:events";
import { chmod, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";

let installed: string;
beforeAll(async () => {
  installed = await mkdtemp(join(tmpdir(), "installed-uv-"));
  // The sleeps are short because a shell runs its trap only after the current command has ended.
  const script = `#!/bin/sh
exec 2>/dev/null
trap 'echo stopped; exit 7' TERM
echo "started $*"
while :; do sleep 0.05; done
`;
  await writeFile(join(installed, "uvx"), script);
  await chmod(join(installed, "uvx"), 0o755);
});
afterAll(() => rm(installed, { recursive: true }));

function startUvx(args: string[], env: NodeJS.ProcessEnv): ChildProcess {
  // Detached, the process leads a group of its own, so a signal to the negative id reaches it and
  // its child but not the tests.
  return spawn("uvx", args, {
    env: {
      ...process.env,
      ...env,
      PATH: [import.meta.dirname, installed, process.env.PATH].join(delimiter),
    },
    stdio: ["ignore", "pipe", "pipe"],
    detached: true,
  });
}

async function finish(child: ChildProcess) {
  let output = "";
  child.stdout?.on("data", (data: Buffer) => (output += data.toString()));
  child.stderr?.on("data", (data: Buffer) => (output += data.toString()));
  // Unlike `exit`, `close` waits for the streams to end, so no output is missed.
  const [code] = (await once(child, "close")) as [number | null];
  return { code, output };
}

test.each(["the runner alone", "its whole group"])(
  "VQ_PLATFORM=real hands over to the installed program; a stop of %s reaches it once",
  async (target) => {
    const runner = startUvx(["--from", "agent-server", "x"], { VQ_PLATFORM: "real" });
    const finished = finish(runner);
    // The script sets its trap before it prints, so from the first output on it can take the
    // signal.
    if (runner.stdout) await once(runner.stdout, "data");
    const id = Number(runner.pid);
    process.kill(target === "the runner alone" ? id : -id, "SIGTERM");
    expect(await finished).toEqual({
      code: 7,
      output: "started --from agent-server x\nstopped\n",
    });
  },
);

// The version is answered before the exit code is looked at, hence 0 despite the "3". After
// `--from` or `--with`, a server's name is only an option's value and starts nothing.
test.each([
  [["--version"], {}, 0, "uvx 0.10.0\n"],
  [["--version"], { STAND_IN_UV_VERSION: "0.6.4", STAND_IN_UV_EXIT: "3" }, 0, "uvx 0.6.4\n"],
  [["agent-server"], { STAND_IN_UV_EXIT: "3" }, 3, ""],
  [["--from", "agent-server", "--with", "uvicorn", "black"], {}, 1, "This uvx only starts"],
  [["uvicorn", "other.app:app"], {}, 1, "This uvx only starts"],
])("uvx %j with %j ends with %i", async (args, env, code, output) => {
  const answer = await finish(startUvx(args, env));
  expect(answer.code).toBe(code);
  expect(answer.output).toContain(output);
});
