import { z } from "zod";

/** The pages add fields of their own to a trigger, and want them back. */
export const Trigger = z.discriminatedUnion("type", [
  z.looseObject({
    type: z.literal("cron"),
    schedule: z.string(),
    timezone: z.string().nullish(),
  }),
  z.looseObject({
    type: z.literal("event"),
    source: z.string().nullish(),
    on: z.union([z.string(), z.array(z.string())]).nullish(),
    filter: z.string().nullish(),
  }),
]);
export type Trigger = z.infer<typeof Trigger>;

export const Repository = z.looseObject({
  /** An address, or "owner/name" at the provider. */
  url: z.string().trim().min(1),
  ref: z.string().nullish(),
  provider: z.string().nullish(),
});

export const PluginSource = z.looseObject({
  source: z.string().trim().min(1),
  ref: z.string().nullish(),
  repo_path: z.string().nullish(),
});

const Property = z.looseObject({
  type: z.string().optional(),
  enum: z.array(z.union([z.string(), z.number(), z.boolean()])).optional(),
  default: z.unknown().optional(),
});

/** What users can set, as the part of JSON Schema that forms are made of. */
export const ConfigSchema = z.looseObject({
  properties: z.record(z.string(), Property).default({}),
  required: z.array(z.string()).default([]),
});
export type ConfigSchema = z.infer<typeof ConfigSchema>;

/** Of a program that a plugin has brought: where it is from, and the user's values for it. */
export const PluginSpec = z.object({
  plugin: PluginSource,
  config: z.record(z.string(), z.unknown()),
  config_schema: ConfigSchema,
});

/** As the API gives it. */
export type Automation = {
  id: string;
  name: string;
  description?: string | null | undefined;
  trigger: Trigger;
  enabled: boolean;
  state: "DRAFT" | "ACTIVE" | "INACTIVE";
  /** Null for one that runs a script. */
  prompt: string | null;
  /** Names an LLM profile; null for the active one. */
  model: string | null;
  /** Stands in place of the model. */
  agent_profile_id?: string | null | undefined;
  /** In seconds. */
  timeout?: number | null | undefined;
  tags: string[];
  preset_metadata?: {
    preset_type?: "prompt" | "plugin";
    prompt?: string;
    repos?: z.infer<typeof Repository>[];
    plugins?: z.infer<typeof PluginSource>[];
    template?: unknown;
  };
  plugin_spec?: z.infer<typeof PluginSpec>;
  /** Of a script: its bundle, and the commands that run it and prepare for it. */
  tarball_path?: string | undefined;
  entrypoint?: string | undefined;
  setup_script_path?: string | null | undefined;
  created_at: string;
  updated_at: string;
  last_triggered_at: string | null;
  disabled_reason?: string;
  disabled_detail?: { source: string };
  disabled_at?: string;
  factory_id?: string | null | undefined;
  visibility?: string | null | undefined;
  keep_alive?: boolean | undefined;
  run_as_kind?: string;
  user_id?: string;
  created_by_user_id?: string;
};
