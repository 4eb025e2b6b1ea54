/*
 * Runs the real launcher from a copy of the packaged application and checks it from outside: over
 * HTTP, by its output, its exit code, its processes and its ports. Each test gets its own stack
 * from startStack, which returns only after the ingress has served the page, so a test begins with
 * a running web UI. Cleanup is tied to the test's context, which lets the tests run side by side.
 */
import { once } from "node:events";
import { mkdir, symlink, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, test, vi, type TestContext } from "vitest";
import { stageApplication } from "./commands/package-desktop.ts";
import { isProcessRunning } from "./dev-process-utils.ts";
import { stripAnsi } from "./logger.ts";
import { prepareLaunches } from "./stack/launches-for-test.ts";
import { tryPort } from "./stack/ports.ts";
import { APPLICATION_DIRECTORY } from "./stack/state-directory.ts";

const sessionApiKey = "session-key-of-the-test";

/** The folder that the packaged application has, with a page of one line. */
async function layOutPackage(application: string): Promise<void> {
  stageApplication(application, ["config", "scripts", "tools"]);
  await mkdir(join(application, "build"));
  // Has no key in it, so a key found in the served page was put there by the server.
  await writeFile(join(application, "build", "index.html"), "<head></head>The page");
  // The runtime that is packaged with it needs no loader.
  const loader = join("node_modules", "tsx");
  await symlink(join(APPLICATION_DIRECTORY, loader), join(application, loader));
}

async function startStack({ onTestFinished }: TestContext, env?: NodeJS.ProcessEnv) {
  const launches = await prepareLaunches();
  const application = join(launches.home, "application");
  await layOutPackage(application);
  // A second call uses the same folder, state directory and ports, which is what makes it collide
  // with the first. A test's own entries come last and win.
  const launch = () =>
    launches.launch(["--static"], {
      application,
      env: {
        VQ_TAVREL_SAFE_STATE_DIR: "../velquin/state",
        LOCAL_BACKEND_API_KEY: sessionApiKey,
        ...env,
      },
    });
  const { launcher, readOutput } = launch();
  const stop = async () => {
    launcher.kill("SIGTERM");
    // A launcher that has already ended emits no further "exit", and waiting for one would hang.
    // That also makes a second stop during cleanup harmless.
    if (isProcessRunning(launcher)) await once(launcher, "exit");
  };
  // Registered before the first request, so that a stack that never answers is stopped, too. The
  // folders go last, when the launcher no longer uses them.
  onTestFinished(async () => {
    await stop();
    await launches.remove();
  });

  const ask = async (path: string, body?: object) => {
    const answer = await fetch(`http://localhost:${launches.ports.get("ingress")}${path}`, {
      headers: { "X-Session-API-Key": sessionApiKey },
      ...(body && { method: "POST", body: JSON.stringify(body) }),
    });
    expect(answer.status).toBe(200);
    return answer.text();
  };
  // A refused connection or another status than 200 makes ask throw, and waitFor then tries again.
  const page = await vi.waitFor(() => ask("/"), { interval: 100 });
  expect(page).toContain(sessionApiKey);
  /** A process that ends lets go of its ports a moment after it can no longer be found. */
  const expectPortsFree = () =>
    vi.waitFor(async () => {
      const free = await Promise.all([...launches.ports.values()].map((port) => tryPort(port)));
      expect(free).not.toContain(false);
    });
  return { ...launches, launch, launcher, readOutput, stop, ask, expectPortsFree };
}

test.concurrent(
  "the stack answers behind one address, refuses a second one and stops whole",
  async (context) => {
    const stack = await startStack(context);
    const { ask, findProcesses, launcher, ports } = stack;
    expect(JSON.parse(await ask("/server_info"))).toMatchObject({
      version: "1.69.0",
      runtime_services: { services: { frontend: { kind: "static" } } },
    });
    expect(JSON.parse(await ask("/api/automation/health"))).toEqual({ status: "ok" });
    expect(await ask("/api/settings/secrets")).toContain("VELQUIN_AUTOMATION_API_KEY");

    // Nothing pushes the address out of sight.
    const readScreen = () => stripAnsi(stack.readOutput()).trimEnd();
    await expect.poll(readScreen).toMatch(/Press Ctrl\+C to stop$/);

    const second = stack.launch();
    // "close" comes after the output streams have ended, unlike "exit", so the refusal can be read
    // whole. The pair is the exit code and the signal.
    expect(await once(second.launcher, "close")).toEqual([1, null]);
    const refusal = second.readOutput();
    expect(refusal).toContain("Fatal error: Cannot start: the following ports are already in use:");
    expect(refusal).toContain(`• automation: port ${ports.get("automation")}`);
    // Lines of a stack trace begin like this; the user gets the message alone.
    expect(refusal).not.toContain("    at ");

    // What an agent leaves behind: one that doesn't want to end, and one that has gone its own way.
    const command = "(trap '' TERM; sleep 60) >&- 2>&- & setsid sleep 60 >&- 2>&- &";
    // The first sleeper ignores SIGTERM; the second leaves the process group through setsid. Both
    // close their output, so that the command need not wait for them.
    await ask("/api/bash/execute_bash_command", { command });
    // Processes are expected to be found only on Linux. Elsewhere the later check for zero proves
    // nothing, and the ports have to tell.
    expect(findProcesses().size > 0).toBe(process.platform === "linux");
    await stack.stop();
    expect(launcher.exitCode).toBe(0);
    expect(findProcesses().size).toBe(0);
    await stack.expectPortsFree();
    expect(stack.readOutput()).not.toContain(sessionApiKey);
  },
  180_000,
);

test.concurrent(
  "an agent server that ends during its start does not hold up the rest",
  async (context) => {
    // That the rest came up is shown by startStack returning at all.
    const { readOutput } = await startStack(context, { VQ_STAND_IN_START: "exit=3" });
    expect(readOutput()).toContain("The agent server has ended (code 3)");
  },
  180_000,
);

test.concurrent(
  "a launcher that was killed leaves nothing behind",
  async (context) => {
    const { ask, expectPortsFree, findProcesses, launcher } = await startStack(context);
    await ask("/server_info");
    // SIGKILL cannot be caught, so no handler of the launcher gets to stop the services.
    launcher.kill("SIGKILL");
    await expect.poll(() => findProcesses().size).toBe(0);
    await expectPortsFree();
  },
  180_000,
);
