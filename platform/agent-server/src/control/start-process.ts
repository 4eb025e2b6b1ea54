import { spawn } from "node:child_process";
import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { fileURLToPath } from "node:url";

const PROGRAM = fileURLToPath(new URL("../main.ts", import.meta.url));
const API_KEY = randomBytes(16).toString("hex");

type Options = {
  environment?: NodeJS.ProcessEnv;
  /** A free one by default. */
  port?: number;
  /** Another server, whose first line tells where it answers, too. */
  program?: string;
  args?: string[];
};

/** An agent server in a process of its own, with its files in the directory. */
export async function startProcess(directory: string, options: Options = {}) {
  const { environment, port = 0, program = PROGRAM, args = [] } = options;
  const child = spawn(
    process.execPath,
    ["--import", import.meta.resolve("tsx"), program, "--port", String(port), ...args],
    {
      cwd: directory,
      env: {
        PATH: process.env.PATH,
        HOME: directory,
        VQ_SESSION_API_KEYS_0: API_KEY,
        VQ_SECRET_KEY: API_KEY,
        LOG_LEVEL: "INFO",
        ...environment,
      },
      stdio: ["ignore", "pipe", "inherit"],
    },
  );
  // Its first line tells where it answers.
  const [line] = await Promise.race([once(child.stdout, "data"), once(child, "exit")]);
  const [host] = /http:\S+/.exec(String(line)) ?? [];
  if (!host) throw new Error(`The server has not started: ${String(line)}`);
  return {
    access: { host, apiKey: API_KEY },
    async kill(): Promise<void> {
      if (child.exitCode !== null || child.signalCode !== null) return;
      const gone = once(child, "exit");
      child.kill("SIGKILL");
      await gone;
    },
  };
}
