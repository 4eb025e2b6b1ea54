import type { AgentProfile, AgentSettings } from "@velquin/agent-server-client";
import { readAcpCommand } from "./command-line.ts";
import {
  ACP_CUSTOM_PROVIDER_KEY,
  getAcpPreferredDefaultModel,
  getAcpProvider,
} from "./providers.ts";

/** What the settings have to say to choose an agent. Null for one that the page doesn't know. */
export function buildAcpAgentSettingsDiff(key: string): AgentSettings | null {
  if (key === "velquin") return { agent_kind: "velquin" };
  if (key !== ACP_CUSTOM_PROVIDER_KEY && !getAcpProvider(key)) return null;
  return {
    agent_kind: "acp",
    acp_server: key,
    acp_command: [],
    acp_args: [],
    acp_model: getAcpPreferredDefaultModel(key),
  };
}

/** … so that they name the same agent as a profile. */
export function buildAgentSettingsDiffForProfile(profile: AgentProfile): AgentSettings {
  if (profile.agent_kind === "velquin") return { agent_kind: "velquin" };
  return {
    agent_kind: "acp",
    acp_server: profile.acp_server,
    acp_command: readAcpCommand(profile.acp_command),
    acp_args: profile.acp_args ?? [],
    acp_model: profile.acp_model ?? null,
  };
}
