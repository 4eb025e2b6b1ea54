import type {
  AcpAgentProfile,
  AgentProfile,
  VelquinAgentProfile,
} from "@velquin/agent-server-client";

/** What has to change in a stored profile; null when nothing has. */
export type AgentProfileChange = (
  profile: AgentProfile,
) => Partial<VelquinAgentProfile> | Partial<AcpAgentProfile> | null;

function forVelquinAgent(
  change: (profile: VelquinAgentProfile) => Partial<VelquinAgentProfile> | null,
): AgentProfileChange {
  return (profile) => (profile.agent_kind === "velquin" ? change(profile) : null);
}

function replaceName(names: string[], oldName: string, newName: string): string[] {
  return [...new Set(names.map((name) => (name === oldName ? newName : name)))];
}

/** Lets the agent run with an LLM profile, which it may also have to be allowed. */
export function llmProfileMirrored(name: string): AgentProfileChange {
  return forVelquinAgent(({ llm_profile_ref, available_llm_profile_refs: available }) => {
    const isMissing = Array.isArray(available) && !available.includes(name);
    if (llm_profile_ref === name && !isMissing) return null;
    return {
      llm_profile_ref: name,
      ...(isMissing && { available_llm_profile_refs: [...available, name] }),
    };
  });
}

export function llmProfileRefReplaced(oldName: string, newName: string): AgentProfileChange {
  return forVelquinAgent(({ llm_profile_ref, available_llm_profile_refs: available }) => {
    const isAvailable = Array.isArray(available) && available.includes(oldName);
    if (llm_profile_ref !== oldName && !isAvailable) return null;
    return {
      ...(llm_profile_ref === oldName && { llm_profile_ref: newName }),
      ...(isAvailable && { available_llm_profile_refs: replaceName(available, oldName, newName) }),
    };
  });
}

export function mcpServerRefRenamed(oldKey: string, newKey: string): AgentProfileChange {
  return ({ mcp_server_refs: keys }) =>
    keys?.includes(oldKey) ? { mcp_server_refs: replaceName(keys, oldKey, newKey) } : null;
}

export function mcpServerRefRemoved(removedKey: string): AgentProfileChange {
  return ({ mcp_server_refs: keys }) =>
    keys?.includes(removedKey)
      ? { mcp_server_refs: keys.filter((key) => key !== removedKey) }
      : null;
}

export function metaProfileRefCleared(name: string): AgentProfileChange {
  return forVelquinAgent(({ meta_profile_ref }) =>
    meta_profile_ref === name
      ? { meta_profile_ref: null, enable_classify_and_switch_llm_tool: false }
      : null,
  );
}
