import { spawn, type ChildProcess } from "node:child_process";
import { cp, mkdir, rm, symlink, writeFile } from "node:fs/promises";
import { delimiter, join } from "node:path";
import { APPLICATION_DIRECTORY } from "./state-directory.ts";
import { findProcesses, prepareSurroundings } from "./surroundings-for-test.ts";

export type LaunchForTest = { launcher: ChildProcess; readOutput: () => string };

/** For tests: a copy of the checkout, with a page of one line in place of its sources. */
export async function packApplication(application: string): Promise<void> {
  await mkdir(join(application, "build"), { recursive: true });
  await writeFile(join(application, "build", "index.html"), "<head></head>The page");
  await mkdir(join(application, "tools"));
  await writeFile(join(application, "tools", "tavrel_ui_tool.py"), "");
  await symlink(join(APPLICATION_DIRECTORY, "node_modules"), join(application, "node_modules"));
  for (const name of ["scripts", "config", "package.json"]) {
    await cp(join(APPLICATION_DIRECTORY, name), join(application, name), { recursive: true });
  }
}

/** For tests: a home folder and ports for launchers that are started one after the other. */
export async function prepareLaunches() {
  const { home, ports, environment } = await prepareSurroundings();

  const launch = (
    words: string[],
    {
      application = APPLICATION_DIRECTORY,
      program = "scripts/dev-with-automation.ts",
      env,
    }: { application?: string; program?: string; env?: NodeJS.ProcessEnv } = {},
  ): LaunchForTest => {
    const launcher = spawn(process.execPath, ["--import", "tsx", program, ...words], {
      cwd: application,
      env: {
        ...environment,
        // Programs that come with this checkout are preferred to those of the machine.
        PATH: [join(APPLICATION_DIRECTORY, "platform", "bin"), process.env.PATH].join(delimiter),
        ...env,
      },
      stdio: ["ignore", "pipe", "pipe"],
    });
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
    remove: () => rm(home, { recursive: true, maxRetries: 5 }),
  };
}
