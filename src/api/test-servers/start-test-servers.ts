import { fork } from "node:child_process";
import { once } from "node:events";
import { join } from "node:path";
import type { TestProject } from "vitest/node";

declare module "vitest" {
  interface ProvidedContext {
    /** Where tests ask for servers of their own. */
    testServersAddress: string;
  }
}

/** One process has the servers of all tests: loading their code takes longer than most tests. */
export default async function startTestServers({ provide }: TestProject) {
  const program = fork(join(import.meta.dirname, "serve-test-servers.ts"), {
    execArgv: ["--import", "tsx"],
  });
  const exit = once(program, "exit");
  const [address] = await Promise.race([
    once(program, "message"),
    exit.then(() => {
      throw new Error("The servers for tests could not be started.");
    }),
  ]);
  provide("testServersAddress", address as string);
  return async () => {
    program.kill();
    await exit;
  };
}
