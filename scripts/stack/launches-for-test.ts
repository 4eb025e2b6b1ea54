import { spawn, type ChildProcess } from "node:child_process";
import { readdirSync, readFileSync } from "node:fs";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { findFreePorts } from "./ports.ts";
import { APPLICATION_DIRECTORY } from "./state-directory.ts";

export type LaunchForTest = { launcher: ChildProcess; readOutput: () => string };

function readProcess(id: string, file: "environ" | "cmdline"): string[] {
  try {
    return readFileSync(`/proc/${id}/${file}`, "utf8").split("\0");
  } catch {
    // It has just ended, or belongs to somebody else.
    return [];
  }
}

/** For tests: a home folder and ports for launchers that are started one after the other. */
export async function prepareLaunches() {
  const home = await mkdtemp(join(tmpdir(), "tavrel-stack-"));
  const names = ["ingress", "agent-server", "automation", "frontend"];
  const ports = await findFreePorts(names.map((name) => [name, 0]));
  const port = (name: string) => String(ports.get(name));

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
          ...process.env,
          // Programs that come with this checkout are preferred to those of the machine.
          PATH: [join(APPLICATION_DIRECTORY, "platform", "bin"), process.env.PATH].join(delimiter),
          HOME: home,
          PORT: port("ingress"),
          VQ_TAVREL_SAFE_BACKEND_PORT: port("agent-server"),
          VQ_TAVREL_SAFE_AUTOMATION_PORT: port("automation"),
          VQ_TAVREL_SAFE_FRONTEND_PORT: port("frontend"),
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

  /** The command lines of all processes with this home folder, by their ids. Only Linux tells. */
  const findProcesses = (): Map<number, string> => {
    const ids = process.platform === "linux" ? readdirSync("/proc").filter(Number) : [];
    const ours = ids.filter((id) => readProcess(id, "environ").includes(`HOME=${home}`));
    return new Map(ours.map((id) => [Number(id), readProcess(id, "cmdline").join(" ")]));
  };

  return { home, ports, launch, findProcesses, remove: () => rm(home, { recursive: true }) };
}
