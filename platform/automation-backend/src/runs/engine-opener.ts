import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Logger } from "../../../server-kit/src/http/logger.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import type { RunEngine } from "../run-engine.ts";
import type { Store } from "../store/open-store.ts";
import { openRunEngine } from "./open-run-engine.ts";

/** Gives what opens an engine for the agent server that the environment names. */
export function engineOpener(
  env: NodeJS.ProcessEnv,
  log: Logger,
): (store: Store, secrets: SecretBox) => RunEngine {
  const host = (env.AUTOMATION_AGENT_SERVER_URL || "http://127.0.0.1:18000").replace(/\/+$/, "");
  return (store, secrets) =>
    openRunEngine({
      store,
      secrets,
      agentServer: { host, apiKey: env.AUTOMATION_AGENT_SERVER_API_KEY ?? "" },
      agentServerForScripts: env.AUTOMATION_SANDBOX_AGENT_SERVER_URL || host,
      baseUrl: (env.AUTOMATION_BASE_URL || "http://localhost:8000").replace(/\/+$/, ""),
      workspaces: env.AUTOMATION_WORKSPACE_BASE || join(tmpdir(), "automation-workspaces"),
      log,
    });
}
