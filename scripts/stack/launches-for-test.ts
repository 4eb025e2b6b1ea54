import { spawn, type ChildProcess } from "node:child_process";
import { rm } from "node:fs/promises";
import { delimiter, join } from "node:path";
import { APPLICATION_DIRECTORY } from "./state-directory.ts";
import { findProcesses, prepareSurroundings } from "./surroundings-for-test.ts";

export type LaunchForTest = { launcher: ChildProcess; readOutput: () => string };

/** For tests: a home folder and ports for launchers that are started one after the other. */
export async function prepareLaunches() {
  const { home, ports, environment } = await prepareSurroundings();

  const launch = (
    words: string[],
    {
      application = APPLICATION_DIRECTORY,
      env,
    }: { application?: string; env?: NodeJS.ProcessEnv } = {},
  ): LaunchForTest => {
    const launcher = spawn(
      process.execPath,
      ["--import", "tsx", "scripts/dev-with-automation.ts", ...words],
      {
        cwd: application,
        env: {
          ...environment,
          // Programs that come with this checkout are preferred to those of the machine.
          PATH: [join(APPLICATION_DIRECTORY, "platform", "bin"), process.env.PATH].join(delimiter),
          ...env,
        },
        stdio: ["ignore", "pipe", "pipe"],
      },
    );
    let output = "";
    for (const stream of [launcher.stdout, launcher.stderr]) {
      stream.setEncoding("utf8").on("data", (text: string) => (output += text));
    }
    return { launcher, readOutput: () => output };
  };

  return {
    home,
    ports,
    launch,
    findProcesses: () => findProcesses(home),
    remove: () => rm(home, { recursive: true }),
  };
}
