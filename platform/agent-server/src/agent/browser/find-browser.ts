import { findChromium } from "../../../../../scripts/find-chromium.ts";
import type { BrowserOptions } from "./start-browser.ts";

/** The browser for the agents of a server on this port; null where there is none, or none is wanted. */
export function findBrowser(environment: NodeJS.ProcessEnv, port: number): BrowserOptions | null {
  const program = environment.VQ_ENABLE_BROWSER === "false" ? null : findChromium(environment);
  if (!program) return null;
  return {
    program,
    closedPorts: [port, Number(environment.VQ_VSCODE_PORT)].filter(Boolean),
    sessionKey: environment.VQ_SESSION_API_KEYS_0 || null,
  };
}
