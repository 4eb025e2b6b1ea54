/*
 * Describes an agent profile as zod schemas, one for each kind of agent, joined in a union that
 * `agent_kind` picks from. Parsing fills in the defaults of fields that were left out. Both
 * objects are loose, so keys that the picked schema doesn't name pass through instead of being
 * dropped. `foreignFields` reads the shapes of the same two schemas and so keeps up when a field
 * is added to either.
 */
import { z } from "zod";
import type { AgentProfile } from "@velquin/agent-server-client";

const names = z.array(z.string());
const textOrNull = z.string().nullable().default(null);

const commonFields = {
  id: z.string(),
  name: z.string(),
  revision: z.number(),
  schema_version: z.number().default(1),
  mcp_server_refs: names.nullable().default(null),
  secret_refs: names.nullable().default(null),
};

/**
 * Stands in only where `verification` is left out: an explicit null stays null, and a record that
 * is given isn't topped up from here.
 */
const firstVerification = {
  critic_enabled: false,
  critic_mode: "off",
  enable_iterative_refinement: false,
  critic_threshold: 0.5,
  max_refinement_iterations: 3,
  critic_server_url: null,
  critic_model_name: null,
};

const velquinProfileSchema = z.looseObject({
  ...commonFields,
  agent_kind: z.literal("velquin"),
  llm_profile_ref: z.string().default("default"),
  available_llm_profile_refs: z.literal("all").or(names).default("all"),
  public_skills: names.nullable().default(null),
  disabled_skills: names.default([]),
  tools: z
    .array(z.object({ name: z.string(), params: z.record(z.string(), z.unknown()).default({}) }))
    .nullable()
    .default(null),
  tool_concurrency_limit: z.number().default(1),
  persona: textOrNull,
  system_message_suffix: z.string().max(65_536).nullable().default(null),
  condenser: z.looseObject({}).nullable().default(null),
  verification: z.looseObject({}).nullable().default(firstVerification),
  agent: z.string().default("VelquinAgent"),
  enable_classify_and_switch_llm_tool: z.boolean().default(false),
  meta_profile_ref: textOrNull,
});

const acpProfileSchema = z.looseObject({
  ...commonFields,
  agent_kind: z.literal("acp"),
  acp_server: z.string(),
  acp_command: z.string().or(names).nullable().default(null),
  acp_args: names.nullable().default(null),
  acp_model: textOrNull,
  acp_effort: textOrNull,
});

/** A whole profile, with what was left out filled in. */
export const agentProfileSchema = z.discriminatedUnion("agent_kind", [
  velquinProfileSchema,
  acpProfileSchema,
]) satisfies z.ZodType<AgentProfile>;

/** The fields of a profile that only the other kind of agent has. */
export function foreignFields(profile: Record<string, unknown>): string[] {
  // Whatever isn't "acp", even a missing kind, is measured as "velquin".
  const [own, other] =
    profile.agent_kind === "acp"
      ? [acpProfileSchema, velquinProfileSchema]
      : [velquinProfileSchema, acpProfileSchema];
  // Fields of both kinds and of neither are passed over: for an "acp" profile `tools` is reported,
  // `name` and `acp_model` are not.
  return Object.keys(profile).filter((key) => key in other.shape && !(key in own.shape));
}
