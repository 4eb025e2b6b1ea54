import { mkdtemp } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { findFreePorts } from "../scripts/dev-safe.ts";

export type Surroundings = {
  /** Where a user opens the page. */
  address: string;
  sessionApiKey: string;
  /** The home folder of this run: settings, keys, conversations and workspaces lie below it. */
  home: string;
  /** What a stack must be started with to stay there. */
  environment: NodeJS.ProcessEnv;
};

/** Gives a stack a home folder and ports of its own. Whoever asks removes the folder. */
export async function createSurroundings(): Promise<Surroundings> {
  const home = await mkdtemp(join(tmpdir(), "tavrel-journey-"));
  const names = ["ingress", "agent-server", "automation", "frontend"];
  const ports = await findFreePorts(names.map((name) => [name, 0]));
  const port = (name: string) => String(ports.get(name));
  const sessionApiKey = "journey-session-key";
  return {
    address: `http://localhost:${port("ingress")}`,
    sessionApiKey,
    home,
    environment: {
      ...process.env,
      HOME: home,
      PORT: port("ingress"),
      VQ_TAVREL_SAFE_BACKEND_PORT: port("agent-server"),
      VQ_TAVREL_SAFE_AUTOMATION_PORT: port("automation"),
      VQ_TAVREL_SAFE_FRONTEND_PORT: port("frontend"),
      LOCAL_BACKEND_API_KEY: sessionApiKey,
    },
  };
}
