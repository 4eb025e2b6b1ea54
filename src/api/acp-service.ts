import { type AcpDiscoveryAnswer, ACPClient, BashClient } from "@velquin/agent-server-client";
import { ACP_AUTH_PROBES, type AcpAuthStatus } from "#/utils/acp/auth-status.ts";
import { buildCustomSecrets } from "./agent-server-adapter/custom-secrets.ts";
import { getAgentServerClientOptions } from "./agent-server-config.ts";

const PROBE_TIMEOUT_SECONDS = 10;

/** The words of a command that isn't the agent's own. */
export type AcpCommand = { command?: readonly string[]; args?: readonly string[] };

/** What a local agent server knows of external agents before one has run in a conversation. */
export const AcpService = {
  /** Unknown also for an agent that can't be asked. */
  async getAuthStatus(providerKey: string): Promise<AcpAuthStatus> {
    const probe = ACP_AUTH_PROBES.get(providerKey);
    if (!probe) return "unknown";
    const client = new BashClient(getAgentServerClientOptions());
    const { command, classify } = probe;
    return classify(await client.executeCommand({ command, timeout: PROBE_TIMEOUT_SECONDS }));
  },

  /** Starts the agent to ask it, with those of the user's secrets that are named. */
  async discoverModels(
    providerKey: string,
    secretNames: readonly string[],
    { command = [], args = [] }: AcpCommand = {},
  ): Promise<AcpDiscoveryAnswer> {
    const secrets = buildCustomSecrets(secretNames.map((name) => ({ name })));
    return new ACPClient(getAgentServerClientOptions()).discoverModels({
      agent_settings: {
        agent_kind: "acp",
        acp_server: providerKey,
        ...(command.length > 0 && { acp_command: [...command] }),
        ...(args.length > 0 && { acp_args: [...args] }),
      },
      ...(secrets && { secrets }),
    });
  },
};
