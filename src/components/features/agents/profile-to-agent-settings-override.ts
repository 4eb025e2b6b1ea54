import type { AgentProfileDraft } from "@velquin/agent-server-client";
import { parseAcpCommandLine } from "#/utils/acp/command-line.ts";

type Draft<Kind> = Extract<AgentProfileDraft, { agent_kind: Kind }>;

/** What the settings form starts from. */
export type AgentSettingsOverride = Draft<"velquin"> | AcpAgentSettingsOverride;

type AcpAgentSettingsOverride = Draft<"acp"> & { acp_command: string[] };

/** Profiles keep a command as one line, the form takes it in words, as settings do. */
export function profileToAgentSettingsOverride(profile: AgentProfileDraft): AgentSettingsOverride {
  if (profile.agent_kind === "velquin") return profile;
  const command = profile.acp_command ?? [];
  return {
    ...profile,
    acp_command: typeof command === "string" ? parseAcpCommandLine(command) : command,
  };
}
