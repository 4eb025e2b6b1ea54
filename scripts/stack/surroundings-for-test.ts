import { readdirSync, readFileSync } from "node:fs";
import { mkdtemp } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { findFreePorts } from "./ports.ts";

/** For tests: a home folder and ports of its own for a stack. Whoever asks removes the folder. */
export async function prepareSurroundings() {
  const home = await mkdtemp(join(tmpdir(), "tavrel-stack-"));
  const names = ["ingress", "agent-server", "automation", "frontend"];
  const ports = await findFreePorts(names.map((name) => [name, 0]));
  const port = (name: string) => String(ports.get(name));
  const environment: NodeJS.ProcessEnv = {
    ...process.env,
    HOME: home,
    PORT: port("ingress"),
    VQ_TAVREL_SAFE_BACKEND_PORT: port("agent-server"),
    VQ_TAVREL_SAFE_AUTOMATION_PORT: port("automation"),
    VQ_TAVREL_SAFE_FRONTEND_PORT: port("frontend"),
  };
  return { home, ports, environment };
}

/** The command lines of all processes with this home folder, by their ids. Only Linux tells. */
export function findProcesses(home: string): Map<number, string> {
  const processes = new Map<number, string>();
  const ids = process.platform === "linux" ? readdirSync("/proc").map(Number).filter(Boolean) : [];
  for (const id of ids) {
    try {
      const environment = readFileSync(`/proc/${id}/environ`, "utf8").split("\0");
      if (!environment.includes(`HOME=${home}`)) continue;
      processes.set(id, readFileSync(`/proc/${id}/cmdline`, "utf8").replaceAll("\0", " "));
    } catch {
      // It has just ended, or belongs to somebody else.
    }
  }
  return processes;
}
