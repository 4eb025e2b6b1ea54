import { type ChildProcess, fork } from "node:child_process";
import { once } from "node:events";
import { endWithServer } from "../../server-kit/src/programs/end-with-server.ts";
import { launch } from "../../server-kit/src/programs/launch.ts";

const LIMIT_MB = 128;

export type Worker = ReturnType<typeof openWorker>;

/**
 * Has a script answer questions that strangers may have made endless or huge. It is a process of its own:
 * a thread that runs out of memory may take the whole service with it.
 */
export function openWorker(script: URL) {
  let worker: ChildProcess | null = null;

  function end(): void {
    worker?.kill("SIGKILL");
    worker = null;
  }

  return {
    /** Null when it could not be done within the limits. One question at a time. */
    async ask<Answer>(question: object, limitMs: number): Promise<Answer | null> {
      const asked = (worker ??= await start(script));
      try {
        const answer = once(asked, "message", { signal: AbortSignal.timeout(limitMs) });
        asked.send(question);
        return (await answer)[0] as Answer;
      } catch {
        end();
        return null;
      }
    },
    end,
  };
}

async function start(script: URL): Promise<ChildProcess> {
  const worker = await launch(() =>
    fork(script, {
      execArgv: [`--max-old-space-size=${LIMIT_MB}`],
      // Busy without end, it doesn't notice that the service is gone: its group is ended.
      detached: process.platform !== "win32",
      stdio: ["ignore", "ignore", "ignore", "ipc"],
      serialization: "advanced",
    }),
  );
  const letGo = endWithServer(worker.pid);
  worker.once("exit", () => {
    letGo();
    // Whoever waits for its answer waits no more.
    worker.emit("error", new Error("The process has ended."));
  });
  // One may still come when nobody waits for an answer any more.
  worker.on("error", () => {});
  // Its first message says that it is ready: how long the start takes is nobody's fault.
  await once(worker, "message");
  return worker;
}
