import type { AgentProfileDraft, McpConfig } from "@velquin/agent-server-client";

/** The servers that are switched on, as a profile lists them: null stands for all. */
export function enabledMcpServerNames({ mcp_config }: { mcp_config: McpConfig }): string[] | null {
  const servers = Object.entries(mcp_config);
  const enabled = servers.filter(([, { enabled = true }]) => enabled);
  return enabled.length === servers.length ? null : enabled.map(([name]) => name);
}

/** The profile "default" of an agent server has whatever the settings have. */
export function clearProfileResourceRefs<Profile extends AgentProfileDraft>(
  profile: Profile,
): Profile {
  return {
    ...profile,
    mcp_server_refs: null,
    ...("secret_refs" in profile && { secret_refs: null }),
  };
}
