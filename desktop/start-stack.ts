import { resolve } from "node:path";
import type { LauncherOptions, main } from "../scripts/dev-with-automation.ts";

export type Launcher = { main: typeof main };

/** A first start downloads an interpreter and many packages. */
const AGENT_SERVER_READY_MS = 600_000;

/** Starts the local stack inside this process and returns the address of its web UI. */
export async function startStack(
  launcher: Launcher,
  listeners: Pick<LauncherOptions, "onServiceLog" | "onStackFailure">,
): Promise<string> {
  const { config, agentServerReady } = await launcher.main({
    ...listeners,
    bannerTitle: "Velquin Agent Tavrel",
    staticMode: true,
    staticDir: resolve(import.meta.dirname, "..", "build"),
    mode: "agent-tavrel",
    isPublic: false,
    // The window has a bridge to managed agents of its own.
    dravWebBridge: false,
    skipPackageManagerCheck: true,
    agentServerReadyTimeoutMs:
      Number(process.env.VQ_TAVREL_AGENT_SERVER_READY_MS) || AGENT_SERVER_READY_MS,
  });
  if (!agentServerReady) {
    throw new Error(
      "The agent server did not finish starting in time. On first launch this can take several minutes while uvx downloads Python and the Velquin agent server from the package index. Check your internet connection and try again.",
    );
  }
  return `http://localhost:${config.ingressPort}`;
}
