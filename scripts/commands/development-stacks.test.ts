/*
 * Launches the development stacks as real processes from a packed copy of the application and
 * checks how they start and end. prepare gives each test its own home, application copy and extra
 * port, because the tests run concurrently. Its start function resolves once the given text has
 * appeared in the output, and each test finishes by waiting until no process is left.
 */
import { once } from "node:events";
import { existsSync } from "node:fs";
import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, test, vi, type TestContext } from "vitest";
import { isProcessRunning } from "../dev-process-utils.ts";
import { packApplication, prepareLaunches } from "../stack/launches-for-test.ts";
import { findFreePort } from "../stack/ports.ts";

async function prepare({ onTestFinished }: TestContext) {
  const launches = await prepareLaunches();
  const application = join(launches.home, "application");
  await packApplication(application);
  const extraPort = await findFreePort(0);
  const start = async (program: string, words: string[], ready: string) => {
    const { launcher, readOutput } = launches.launch(words, {
      application,
      program: `scripts/commands/${program}.ts`,
      env: { VQ_TAVREL_EXTRA_BACKEND_PORT: String(extraPort) },
    });
    // Listens right after the launch, before anything is awaited, so an early exit isn't missed.
    // It resolves to the pair of exit code and signal.
    const ended = once(launcher, "exit");
    onTestFinished(async () => {
      // A launcher that the test has already ended gets no signal, and awaiting its settled
      // promise returns at once.
      if (isProcessRunning(launcher)) launcher.kill("SIGTERM");
      await ended;
    });
    await vi.waitFor(() => expect(readOutput()).toContain(ready));
    return { launcher, readOutput, ended };
  };
  // Registered before any call of start. Vitest runs these hooks in reverse order, so this one
  // comes after the launchers have ended.
  onTestFinished(launches.remove);
  return { ...launches, start, stateDir: join(launches.home, ".velquin", "agent-tavrel") };
}

test.concurrent(
  "a server that is killed behind its wrapper ends its launcher as a failure",
  async (context) => {
    const { findProcesses, start } = await prepare(context);
    const { ended, readOutput } = await start("dev-extra-backend", [], "agent-server is ready");
    const wrapper = [...findProcesses()].find(([, command]) => command.includes("/uvx "));
    // Only the wrapper: what it has started is still there, and holds the port.
    if (wrapper) process.kill(wrapper[0], "SIGKILL");
    // The launcher exits by itself with code 1, although its child was ended by a signal.
    expect(await ended).toEqual([1, null]);
    expect(readOutput()).toContain("agent-server exited unexpectedly with SIGKILL");
    // Polled, because processes may take a moment to vanish after the launcher's exit. The server
    // left behind by the wrapper has to go too.
    await vi.waitFor(() => expect(findProcesses().size).toBe(0));
  },
);

test.concurrent(
  "the static stack takes over what a killed server has left, and stops whole",
  async (context) => {
    const { findProcesses, ports, start, stateDir } = await prepare(context);
    const conversation = join(stateDir, "dev_conversations", "one");
    await mkdir(conversation, { recursive: true });
    // The one lease in the one conversation folder accounts for the "Released 1" expected below.
    await writeFile(join(conversation, "owner_lease.json"), "{}");

    // The unknown flag shows that the stack starts in spite of it.
    const { ended, launcher, readOutput } = await start(
      "dev-static/dev-static",
      ["--skip-build", "--no-such-flag"],
      "Press Ctrl+C",
    );
    expect(readOutput()).toContain("Released 1 stale conversation lease(s)");
    const address = `http://localhost:${ports.get("ingress")}`;
    // Throws on a refused connection or another status than 200, which is what makes vi.waitFor
    // ask again.
    const ask = async (path: string) => {
      const answer = await fetch(address + path);
      expect(answer.status).toBe(200);
      return answer.text();
    };
    // On a busy machine the servers take longer than the stack waits for them.
    expect(await vi.waitFor(() => ask("/"))).toContain("The page");
    await vi.waitFor(() => ask("/api/automation/health"));
    expect(existsSync(join(stateDir, "automations.db"))).toBe(true);

    launcher.kill("SIGINT");
    // Code 0 without a signal means the launcher handled SIGINT and ended in order, instead of
    // being killed by it.
    expect(await ended).toEqual([0, null]);
    await vi.waitFor(() => expect(findProcesses().size).toBe(0));
  },
);
