import type {
  AgentSettings,
  VelquinAgentProfile,
  VerificationSettings,
} from "@velquin/agent-server-client";
import { isRecord } from "#/utils/data/is-record.ts";
import { ofType } from "#/utils/data/of-type.ts";
import {
  toMigratedSkillEnablement,
  toProfileSkillFields,
} from "#/utils/extensions/skill-enablement.ts";

/** Not the critic's key, which stays in the settings. */
const PROFILE_VERIFICATION_FIELDS = [
  "critic_enabled",
  "critic_mode",
  "enable_iterative_refinement",
  "critic_threshold",
  "max_refinement_iterations",
  "critic_server_url",
  "critic_model_name",
] as const satisfies (keyof VerificationSettings)[];

type OldSettings = {
  agent_settings: AgentSettings;
  enabled_skills?: string[];
  disabled_skills?: string[];
};

function pickVerification(verification: VerificationSettings): VerificationSettings {
  const fields = PROFILE_VERIFICATION_FIELDS.filter((field) => field in verification);
  return Object.fromEntries(fields.map((field) => [field, verification[field]]));
}

/** What conversations took from the settings before there were profiles, as fields of a profile. */
export function buildDefaultProfileMigration(settings: OldSettings): Partial<VelquinAgentProfile> {
  const skills = toProfileSkillFields(toMigratedSkillEnablement(settings));
  const agent = settings.agent_settings;
  if (agent.agent_kind === "acp") return skills;

  const { condenser, verification, tools, persona, agent_context, active_meta_profile } = agent;
  const agentClass = ofType("string", agent.agent);
  const toolLimit = ofType("number", agent.tool_concurrency_limit);
  return {
    ...skills,
    ...(isRecord(condenser) && { condenser }),
    ...(isRecord(verification) && { verification: pickVerification(verification) }),
    ...("tools" in agent && { tools: tools ?? null }),
    ...((persona === null || typeof persona === "string") && { persona }),
    ...(agentClass !== undefined && { agent: agentClass }),
    ...(toolLimit !== undefined && { tool_concurrency_limit: toolLimit }),
    system_message_suffix: ofType("string", agent_context?.system_message_suffix) ?? null,
    enable_classify_and_switch_llm_tool: agent.enable_classify_and_switch_llm_tool === true,
    meta_profile_ref: ofType("string", active_meta_profile) ?? null,
  };
}
