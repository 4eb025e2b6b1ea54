import {
  assertPortsFree,
  buildAgentServerCommand,
  buildSafeDevConfig,
  describeKeySources,
  getExtraBackendPort,
  parsePort,
  validateLocalAgentServerPath,
} from "../dev-safe.ts";
import { preferCheckoutPrograms } from "../prefer-checkout-programs.ts";
import type { SafeDevConfig } from "../stack/safe-dev-config.ts";
import { endStackWith, failTerminalStack, runAgentServer } from "../stack/terminal-stack.ts";

/** The record of the stack beside it, on ports of its own. */
function buildExtraBackendConfig(): SafeDevConfig {
  const backendPort = getExtraBackendPort();
  const vscodePort = parsePort(process.env.VQ_TAVREL_EXTRA_VSCODE_PORT, 18003);
  const backendHost = `127.0.0.1:${backendPort}`;
  return {
    ...buildSafeDevConfig(),
    backendPort,
    vscodePort,
    backendHost,
    backendBaseUrl: `http://${backendHost}`,
  };
}

/** A second agent server beside a running stack, with the same conversations and keys. */
async function main(): Promise<void> {
  const config = buildExtraBackendConfig();
  const { VQ_AGENT_SERVER_LOCAL_PATH, VQ_SECRET_KEY } = process.env;
  if (VQ_AGENT_SERVER_LOCAL_PATH) validateLocalAgentServerPath(VQ_AGENT_SERVER_LOCAL_PATH);
  // Another server there would answer in place of this one.
  await assertPortsFree([["agent-server", config.backendPort]]);

  const agentServer = buildAgentServerCommand();
  console.log(
    [
      "Starting EXTRA standalone agent-server (shared state)...",
      `- agent-server: ${agentServer.source}`,
      `- backend: ${config.backendBaseUrl}`,
      `- vscode port: ${config.vscodePort}`,
      `- shared state dir: ${config.stateDir}`,
      `- shared conversations: ${config.conversationsPath}`,
      `- secret key: ${VQ_SECRET_KEY ? "custom (from VQ_SECRET_KEY)" : "default (for local development)"}`,
      "",
      `Connect via the GUI: open Add Backend, enter ${config.backendBaseUrl} as the host. Its API key is the stack's: ${describeKeySources().sessionApiKey}.`,
      "",
    ].join("\n"),
  );
  // Without the editor's prefix, which leads to the stack's own editor on the page's origin.
  const server = await runAgentServer(config, agentServer);
  endStackWith(server);
  console.log(`Extra agent-server is ready at ${config.backendBaseUrl}.`);
}

preferCheckoutPrograms();
await main().catch(failTerminalStack);
