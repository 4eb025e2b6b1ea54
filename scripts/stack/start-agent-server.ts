/*
 * Launches the agent server as a child process, configured from the launcher's settings and the
 * inherited environment. The command builder picks the program and names its source for the log.
 * The safe development config, built from the same settings, then feeds both the server's
 * environment and its working directory. The child is handed back to the caller, who can watch or
 * stop it.
 */
import type { ChildProcess } from "node:child_process";
import { bindHostArgs } from "../bind-host.ts";
import { buildSafeDevConfig } from "../dev-safe.ts";
import { buildAgentServerCommand } from "./agent-server-command.ts";
import { buildAgentServerEnv } from "./agent-server-environment.ts";
import { buildAgentServerAutomationEnv } from "./automation-backend.ts";
import type { LauncherConfig } from "./launcher-config.ts";
import { c, logService } from "./launcher-log.ts";
import { parseAgentServerLogLine } from "./parse-agent-server-log-line.ts";
import { spawnService } from "./services.ts";

export function startAgentServer(config: LauncherConfig): ChildProcess {
  logService("agent-server", `Starting on port ${config.agentServerPort}...`, c.blue);
  const { command, args, source } = buildAgentServerCommand();
  logService("agent-server", `Using ${source}`, c.dim);
  // The launcher's values stand after process.env, so they win over inherited variables of the
  // same name. Ports become strings, as environment variables are.
  const base = buildSafeDevConfig(config.tavrelPath, {
    ...process.env,
    VQ_TAVREL_SAFE_STATE_DIR: config.stateDir,
    VQ_TAVREL_SAFE_BACKEND_PORT: String(config.agentServerPort),
    VQ_TAVREL_SAFE_VSCODE_PORT: String(config.vscodePort),
    TMUX_TMPDIR: config.tmuxTmpDir,
  });
  const address = [
    ...bindHostArgs(config.backendBindHost),
    "--port",
    String(config.agentServerPort),
  ];
  // In env a later entry replaces an earlier one of the same name, so the values written out below
  // override both builders.
  return spawnService("agent-server", command, [...args, ...address], {
    env: {
      ...buildAgentServerEnv(base, {
        vscodeBasePath: config.vscodeBasePath,
        verbose: config.verbose,
      }),
      ...buildAgentServerAutomationEnv(config),
      VELQUIN_REMOTE_WS_READY_REQUIRED: process.env.VELQUIN_REMOTE_WS_READY_REQUIRED || "false",
      VQ_SESSION_API_KEYS_0: config.sessionApiKey,
      // The page holds that key, too.
      VQ_PAGE_PORTS: `${config.ingressPort} ${config.frontendPort}`,
      // The browser opens this port itself, as it does the page's.
      VQ_APP_VIEWS_HOST: config.bindHost,
      VQ_APP_VIEWS_PORT: String(config.appViewsPort),
      LOG_JSON: "true",
    },
    cwd: base.workspacesPath,
    color: c.blue,
    parseLogLine: parseAgentServerLogLine,
  });
}
