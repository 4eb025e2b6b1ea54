import type { AgentProfile, AgentSettings } from "@velquin/agent-server-client";

/** What the settings have to say so that they name the same agent as the profile. */
export function buildAgentSettingsDiffForProfile(profile: AgentProfile): AgentSettings {
  if (profile.agent_kind === "velquin") return { agent_kind: "velquin" };
  return {
    agent_kind: "acp",
    acp_server: profile.acp_server,
    acp_command: profile.acp_command ?? [],
    acp_args: profile.acp_args ?? [],
    acp_model: profile.acp_model ?? null,
  };
}
