/*
 * Starts an agent server and then the frontend's dev server from one terminal. One config supplies
 * the ports and addresses for both, and reaches the frontend as WEBUI_ environment variables. An
 * error anywhere in main ends in failTerminalStack.
 */
import {
  buildAgentServerCommand,
  buildPackageScriptCommand,
  buildSafeDevConfigAsync,
  describeKeySources,
  getDevServerSessionApiKey,
  validateFrontendDependencies,
  validateLocalAgentServerPath,
} from "../dev-safe.ts";
import { fileLog } from "../logger.ts";
import { preferCheckoutPrograms } from "../prefer-checkout-programs.ts";
import {
  endStackWith,
  failTerminalStack,
  runAgentServer,
  startInTerminal,
} from "../stack/terminal-stack.ts";

/** One agent server, and the page from its sources talking straight to it. */
async function main(): Promise<void> {
  say("Starting isolated agent-server + frontend dev stack...");
  // Comes before the ports are allocated and anything is started, so a failed check leaves no
  // process behind.
  validateFrontendDependencies();
  say("Frontend dependencies found.");
  say("Allocating ports...");
  const config = await buildSafeDevConfigAsync();
  const { VQ_AGENT_SERVER_LOCAL_PATH: checkout } = process.env;
  if (checkout) validateLocalAgentServerPath(checkout);

  const agentServer = buildAgentServerCommand();
  const keys = describeKeySources();
  say(
    [
      `- agent-server: ${agentServer.source}`,
      `- backend: ${config.backendBaseUrl}`,
      `- vscode port: ${config.vscodePort}`,
      `- working dir: ${config.workingDir}`,
      `- isolated state dir: ${config.stateDir}`,
      `- secret key: ${keys.secretKey}`,
      `- session API key: ${keys.sessionApiKey}`,
      "",
    ].join("\n"),
  );
  // The frontend is started only once this resolves. A rejection skips it and goes to
  // failTerminalStack.
  await runAgentServer(config, agentServer, config.vscodeBasePath);

  const { command, args } = buildPackageScriptCommand("dev:frontend");
  // These values must come from the config the agent server was started with, or the page would
  // ask at a different port.
  const frontend = startInTerminal(command, args, {
    WEBUI_BACKEND_HOST: config.backendHost,
    WEBUI_BACKEND_BASE_URL: config.backendBaseUrl,
    WEBUI_WORKING_DIR: config.workingDir,
    WEBUI_SESSION_API_KEY: getDevServerSessionApiKey(config),
    WEBUI_VSCODE_BASE_PATH: config.vscodeBasePath,
    WEBUI_VSCODE_TARGET: `http://127.0.0.1:${config.vscodePort}`,
  });
  endStackWith(frontend);
}

/**
 * Shows progress in the terminal and also keeps it in the log.
 */
function say(text: string): void {
  console.log(text);
  fileLog("info", text);
}

preferCheckoutPrograms();
await main().catch(failTerminalStack);
