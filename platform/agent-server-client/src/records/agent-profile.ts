import type { ProfileChange } from "./llm.ts";
import type { CondenserSettings, SelectedTool, VerificationSettings } from "./settings.ts";

type StoredProfile = {
  /** Kept over saves and renames. */
  id: string;
  name: string;
  /** Raised by every save. */
  revision: number;
};

type ProfileReferences = {
  schema_version: number;
  /** Null stands for all. */
  mcp_server_refs: string[] | null;
  /** Null stands for all. */
  secret_refs: string[] | null;
};

type VelquinAgentFields = ProfileReferences & {
  agent_kind: "velquin";
  llm_profile_ref: string;
  available_llm_profile_refs: "all" | string[];
  /** Null stands for all. */
  public_skills: string[] | null;
  disabled_skills: string[];
  /** Null stands for the server's standard tools. */
  tools: SelectedTool[] | null;
  tool_concurrency_limit: number;
  persona: string | null;
  system_message_suffix: string | null;
  condenser: CondenserSettings | null;
  verification: VerificationSettings | null;
  agent: string;
  enable_classify_and_switch_llm_tool: boolean;
  meta_profile_ref: string | null;
};

type AcpAgentFields = ProfileReferences & {
  agent_kind: "acp";
  acp_server: string;
  /** One command line, or its tokens; null stands for the agent's default command. */
  acp_command: string | string[] | null;
  acp_args: string[] | null;
  acp_model: string | null;
  acp_effort: string | null;
};

export type VelquinAgentProfile = StoredProfile & VelquinAgentFields;
export type AcpAgentProfile = StoredProfile & AcpAgentFields;
export type AgentProfile = VelquinAgentProfile | AcpAgentProfile;

/** What a save sends: the server keeps `id`, `name` and `revision`, and fills in what is missing. */
export type AgentProfileDraft = (
  | ({ agent_kind: "velquin" } & Partial<VelquinAgentFields>)
  | ({ agent_kind: "acp" } & Partial<AcpAgentFields>)
) &
  Partial<StoredProfile>;

export type AgentProfileSummary = {
  id: string;
  name: string;
  agent_kind: "velquin" | "acp";
  revision: number;
  llm_profile_ref: string | null;
  mcp_server_refs: string[] | null;
  acp_server?: string | null;
  meta_profile_ref?: string | null;
  enable_classify_and_switch_llm_tool?: boolean;
};

export type AgentProfileList = {
  profiles: AgentProfileSummary[];
  active_agent_profile_id: string | null;
};

export type AgentProfileAnswer = { name: string; profile: AgentProfile };

export type AgentProfileActivation = Omit<ProfileChange, "name"> & {
  id: string;
  agent_settings_applied: boolean;
};
