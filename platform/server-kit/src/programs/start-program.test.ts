import { spawn } from "node:child_process";
import { once } from "node:events";
import { expect, test } from "vitest";

// Elsewhere nobody can tell whose such a process is.
test.runIf(process.platform === "linux")(
  "what an agent has let go of ends with a server that is killed",
  async () => {
    const command = ["sh", "-c", "setsid sleep 60 & echo $! >&2; exec cat"];
    const program = `
      import { startProgram } from ${JSON.stringify(import.meta.resolve("./start-program.ts"))};
      const mask = { stream: () => ({ write(text) { process.stdout.write(text); return text; } }) };
      const options = { name: "It", cwd: "/", environment: process.env, mask };
      await startProgram({ ...options, command: ${JSON.stringify(command)} });`;
    const server = spawn(
      process.execPath,
      ["--import", import.meta.resolve("tsx"), "--input-type=module", "--eval", program],
      { stdio: ["ignore", "pipe", "inherit"] },
    );
    const [pid] = await once(server.stdout, "data");
    const isAlive = () => {
      try {
        return process.kill(Number(pid), 0);
      } catch {
        return false;
      }
    };
    expect(isAlive()).toBe(true);
    server.kill("SIGKILL");
    await expect.poll(isAlive).toBe(false);
  },
);
