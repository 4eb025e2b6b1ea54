import { spawn } from "node:child_process";
import { randomBytes, randomUUID } from "node:crypto";
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { buildNodeCommand } from "../../../scripts/node-program.ts";
import { findFreePort } from "../../../scripts/stack/ports.ts";
import {
  endWithServer,
  PROGRAM_MARK,
  SERVER_ID,
} from "../../server-kit/src/programs/end-with-server.ts";
import { findGroups } from "../../server-kit/src/programs/find-groups.ts";
import { endGroup } from "../../server-kit/src/programs/run-command.ts";

/** Where a session's agent works. */
export type Sandbox = {
  /** "HOST:PORT" of its agent server. */
  guest: string;
  /** Nothing in it moves until `resume`. */
  pause: () => Promise<void>;
  resume: () => Promise<void>;
  end: () => Promise<void>;
};

const PROGRAM = join(import.meta.dirname, "../../agent-server/src/main.ts");
/** What belongs to this machine. Everything else could lead to the folders and keys of others. */
const PASSED_ON = ["PATH", "LANG", "TZ", "TMPDIR", "VQ_TAVREL_CHROMIUM"];

/** Starts an agent server with a folder of its own. It may take a moment until it answers. */
export async function startSandbox(): Promise<Sandbox> {
  const home = await mkdtemp(join(tmpdir(), "managed-agent-"));
  const port = await findFreePort(0);
  const mark = `${SERVER_ID}.${randomUUID()}`;
  const { command, args } = buildNodeCommand(PROGRAM);
  const child = spawn(command, [...args, "--port", String(port)], {
    cwd: home,
    env: {
      ...Object.fromEntries(PASSED_ON.map((name) => [name, process.env[name]])),
      HOME: home,
      LOG_LEVEL: "ERROR",
      VQ_SECRET_KEY: randomBytes(32).toString("hex"),
      [PROGRAM_MARK]: mark,
    },
    detached: true,
    stdio: ["ignore", "inherit", "inherit"],
  });
  await once(child, "spawn");
  const pid = child.pid as number;
  const letGo = endWithServer(pid);

  /** Its commands have process groups of their own. */
  async function signalAll(signal: NodeJS.Signals): Promise<void> {
    for (const group of await findGroups(pid, mark)) {
      try {
        process.kill(-group, signal);
      } catch {
        // It has just ended.
      }
    }
  }

  async function end(): Promise<void> {
    await Promise.all((await findGroups(pid, mark)).map(endGroup));
    letGo();
    await rm(home, { recursive: true, force: true, maxRetries: 5 });
  }
  let ending: Promise<void> | undefined;

  return {
    guest: `127.0.0.1:${port}`,
    async pause() {
      // First who could start more.
      child.kill("SIGSTOP");
      await signalAll("SIGSTOP");
    },
    resume: () => signalAll("SIGCONT"),
    // Only once: others may get the number of its process.
    end: () => (ending ??= end()),
  };
}
