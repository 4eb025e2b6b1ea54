import { spawn } from "node:child_process";
import { once } from "node:events";
import { join } from "node:path";

const program = join(import.meta.dirname, "rehearsal-server.ts");

/** How to start the library as a program. */
export const rehearsalServer = {
  command: process.execPath,
  args: ["--import", import.meta.resolve("tsx"), program],
};

/** Starts the library on a port of this machine. `options` are those of the program, besides the port. */
export async function startRehearsalServer(
  options: string[],
  { port = "0", env = {} }: { port?: string; env?: NodeJS.ProcessEnv } = {},
) {
  const { command, args } = rehearsalServer;
  const server = spawn(command, [...args, "--port", port, ...options], {
    env: { ...process.env, ...env },
    stdio: ["ignore", "pipe", "inherit"],
  });
  const ended = once(server, "exit");
  const [line] = (await Promise.race([once(server.stdout, "data"), ended])) as [unknown];
  const close = async () => {
    server.kill();
    await ended;
  };
  return { url: String(line).trim(), close };
}
