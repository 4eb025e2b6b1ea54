/*
 * Defines by zod schemas what the stored settings may hold, and fills in what they lack. Parsing
 * runs from `storedSettingsSchema` down to the parts for agents, models, preferences and meta
 * profiles; those are loose objects, which keep keys that they don't know, so an unfamiliar field
 * survives being read. Two constants hold the settings of a first start, and a cautious variant of
 * one turns confirmation on.
 */
import { z } from "zod";
import { agentProfileSchema } from "./agent-profile-schema.ts";
import { extraHeadersSchema } from "./extra-headers.ts";

export const defaultModel = "openai/gpt-5.6-sol";

/**
 * `as const` keeps the literal values, so that `z.enum` gives a union of these five rather than
 * any string. The settings form offers the same list.
 */
export const reasoningEfforts = ["low", "medium", "high", "xhigh", "none"] as const;

/**
 * Zero and fractions are refused; null and a missing value pass.
 */
const tokenLimit = z.int().positive().nullish();
/** A price for a million would end each budget at once. */
const tokenPrice = z.number().min(0).max(0.01).nullish();

/** Checks only what this server reads. The other fields stay as they were sent. */
export const llmConfigSchema = z.looseObject({
  model: z.string().optional(),
  api_key: z.string().nullish(),
  base_url: z.string().nullish(),
  auth_type: z.string().nullish(),
  provider_connection_id: z.string().nullish(),
  stream: z.boolean().nullish(),
  temperature: z.number().nullish(),
  top_p: z.number().nullish(),
  reasoning_effort: z.enum(reasoningEfforts).nullish(),
  max_input_tokens: tokenLimit,
  max_output_tokens: tokenLimit,
  timeout: z.int().min(1).max(86_400).nullish(),
  num_retries: z.int().min(0).nullish(),
  extra_headers: extraHeadersSchema.nullish(),
  input_cost_per_token: tokenPrice,
  output_cost_per_token: tokenPrice,
  disable_vision: z.boolean().nullish(),
});

/**
 * Settings that are present but incomplete get just these two: `{}` becomes the default model and
 * no MCP servers, without the condenser or verification of `firstAgentSettings`. Each MCP entry
 * must be an object; what it holds isn't checked here.
 */
const agentSettingsSchema = z.looseObject({
  llm: llmConfigSchema.default({ model: defaultModel }),
  mcp_config: z.record(z.string(), z.looseObject({})).default({}),
});

/**
 * Used when `agent_settings` is missing altogether. The default hands out a clone, so that
 * changing the nested objects of one result can't alter this template.
 */
const firstAgentSettings = {
  schema_version: 8,
  agent_kind: "velquin",
  agent: "VelquinAgent",
  llm: { model: defaultModel },
  condenser: { enabled: true, max_size: 240 },
  verification: { critic_enabled: false, enable_iterative_refinement: false },
  mcp_config: {},
};

/**
 * Also the base of `cautiousSettings`, which overrides `confirmation_mode`; a field added here
 * reaches both.
 */
const firstConversationSettings = {
  schema_version: 1,
  confirmation_mode: false,
  security_analyzer: "llm",
};

/**
 * Readers must expect null as well as a missing field.
 */
export const appPreferencesSchema = z.looseObject({
  git_user_name: z.string().nullish(),
  git_user_email: z.string().nullish(),
  disabled_skills: z.array(z.string()).nullish(),
  /** By directory. */
  workspace_file_discovery: z.record(z.string(), z.unknown()).nullish(),
});

/**
 * `classifier_model` has no default, so a config without it fails to parse. `{ classifier_model:
 * "a" }` comes out with an empty template, no classes and a null table.
 */
export const metaProfileConfigSchema = z.looseObject({
  classifier_model: z.string(),
  prompt_template: z.string().default(""),
  classes: z.array(z.unknown()).default([]),
  model_table: z.string().nullable().default(null),
});

/** All that refers to one another stands in one file, so that no crash can part it. */
export const storedSettingsSchema = z.looseObject({
  agent_settings: agentSettingsSchema.default(() => structuredClone(firstAgentSettings)),
  conversation_settings: z
    .looseObject({ confirmation_mode: z.boolean().optional() })
    .default(firstConversationSettings),
  app_preferences: appPreferencesSchema.default({}),
  experimental_features: z.record(z.string(), z.boolean()).default({}),
  llm_profiles: z.array(z.object({ name: z.string(), config: llmConfigSchema })).default([]),
  active_llm_profile: z.string().nullable().default(null),
  /** Those that were renamed, with the names that they have now. */
  former_llm_profile_names: z.record(z.string(), z.string()).default({}),
  provider_connections: z
    .array(
      z.object({
        id: z.string(),
        display_name: z.string(),
        provider: z.string(),
        base_url: z.string().nullable(),
        api_key: z.string(),
      }),
    )
    .default([]),
  agent_profiles: z.array(agentProfileSchema).default([]),
  active_agent_profile_id: z.string().nullable().default(null),
  meta_profiles: z
    .array(z.object({ name: z.string(), config: metaProfileConfigSchema }))
    .default([]),
  active_meta_profile: z.string().nullable().default(null),
  mcp_sign_ins: z.record(z.string(), z.string()).default({}),
});

/**
 * The type after parsing, where fields with a default are present.
 */
export type StoredSettings = z.infer<typeof storedSettingsSchema>;

/** An agent must not begin to act unasked because of a slip in the file. */
export const cautiousSettings = {
  conversation_settings: { ...firstConversationSettings, confirmation_mode: true },
  "conversation_settings.confirmation_mode": true,
};
