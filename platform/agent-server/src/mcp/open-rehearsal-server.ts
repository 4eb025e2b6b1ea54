import { spawn } from "node:child_process";
import { once } from "node:events";
import { join } from "node:path";
import { onTestFinished } from "vitest";

const program = join(import.meta.dirname, "rehearsal-server.ts");

/** How to start the library as a program. */
export const rehearsalServer = {
  command: process.execPath,
  args: ["--import", import.meta.resolve("tsx"), program],
};

/** The library on a port of this machine, until the test ends. `options` are those of the program. */
export async function openRehearsalServer(options: string[], env: NodeJS.ProcessEnv = {}) {
  const { command, args } = rehearsalServer;
  const server = spawn(command, [...args, ...options], {
    env: { ...process.env, ...env },
    stdio: ["ignore", "pipe", "inherit"],
  });
  const close = async () => {
    if (server.exitCode !== null || server.signalCode !== null) return;
    server.kill();
    await once(server, "exit");
  };
  onTestFinished(close);
  const [line] = (await once(server.stdout, "data")) as [Buffer];
  return { url: String(line).trim(), close };
}
