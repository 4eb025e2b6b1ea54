/*
 * Runs real shell processes through the service functions and checks what survives them. The
 * listener collects log lines in a shared array, from which startWrapper reads the id of the
 * background process. Polling that id shows whether a stop reached beyond the wrapper.
 */
import { expect, test, vi } from "vitest";
import { STOP_MS } from "../dev-process-utils.ts";
import {
  setServiceLogListener,
  spawnService,
  stopServices,
  superviseService,
  type ServiceLogListener,
} from "./services.ts";
import { withTemporaryState } from "./with-temporary-state.ts";

withTemporaryState();

const lines: string[] = [];
const listener: ServiceLogListener = (name, line, level) => {
  lines.push(`${name} ${level}: ${line}`);
  // Thrown on every line, after it is stored: services must carry on regardless.
  throw new Error("must not matter");
};

setServiceLogListener(listener);

function isAlive(processId: number): boolean {
  try {
    // Signal 0 delivers nothing; it only tests for the process, and kill throws when there is
    // none.
    return process.kill(processId, 0);
  } catch {
    return false;
  }
}

/** A wrapper as `uvx` is one, and the id of the server behind it. */
async function startWrapper(name: string, server = "sleep 60 &") {
  // The server text has to start a background job, whose id $! then gives; wait keeps the shell
  // alive beside it.
  const wrapper = spawnService(name, "sh", ["-c", `${server} echo child $!; wait`]);
  const serverId = await vi.waitFor(() => {
    const line = lines.find((entry) => entry.startsWith(`${name} stdout: child`));
    if (!line) throw new Error(`${name} has not started`);
    return Number(line.split(" ").at(-1));
  });
  return { wrapper, serverId };
}

test("a service that keeps dying stops the stack, with all that the others have started", async () => {
  // The sleep inherits the ignored TERM, while the shell restores its own default. The wrapper
  // therefore ends on SIGTERM, and its child needs the SIGKILL that follows.
  const ignoresTheRequest = 'trap "" TERM; sleep 60 & trap - TERM;';
  const { serverId } = await startWrapper("wrapper", ignoresTheRequest);
  const failure = await new Promise<Error>((onFailure) => {
    superviseService("ingress", (hooks) => spawnService("ingress", "sh", ["-c", "exit 4"], hooks), {
      onFailure,
      maxRestarts: 2,
      restartDelayMs: 10,
    });
  });
  expect(failure.message).toBe(
    "The ingress exited 3 times (last: 4). Its [ingress] log lines show why.",
  );
  // The first start and two restarts make three exits.
  expect(lines.filter((line) => line === "ingress error: exited with code 4")).toHaveLength(3);
  await expect.poll(() => isAlive(serverId)).toBe(false);
});

test("a program that is missing counts as a service that died", async () => {
  const reason = await new Promise<string>((onUnexpectedExit) => {
    spawnService("missing", "no-such-program", [], { onUnexpectedExit });
  });
  expect(reason).toBe("spawn no-such-program ENOENT");
});

test("the server behind a wrapper that was killed alone does not stay behind", async () => {
  const { wrapper, serverId } = await startWrapper("killed");
  // SIGKILL leaves the shell no chance to pass anything on, so the exit handler must stop the
  // orphan.
  wrapper.kill("SIGKILL");
  await expect.poll(() => isAlive(serverId)).toBe(false);
});

test("a stop lasts until the last process has ended, and no longer", async () => {
  const takesItsTime = "(trap 'sleep 0.5; exit' TERM; while :; do sleep 0.1; done) &";
  const { wrapper, serverId } = await startWrapper("slow", takesItsTime);
  const start = Date.now();
  await stopServices();
  expect(isAlive(serverId)).toBe(false);
  expect(wrapper.signalCode).toBe("SIGTERM");
  // Reaching STOP_MS would mean the wait had run out instead of noticing the end, about half a
  // second after SIGTERM.
  expect(Date.now() - start).toBeLessThan(STOP_MS);
});
