/*
 * Describes the agent and conversation settings as sections of fields, each with its type,
 * default, prominence, choices and dependencies. The rows are short tuples that one builder turns
 * into complete fields, so a row states only what departs from the usual. Keys of nested agent
 * fields are paths such as "llm.model", while those of the conversation are flat. settings.ts
 * serves both schemas and puts the default model into the settings it starts with.
 */
import type { SettingsField, SettingsSchema, SettingsSection } from "@velquin/agent-server-client";
import { DEFAULT_SETTINGS } from "#/api/settings/settings.ts";
import { ofType } from "#/utils/data/of-type.ts";

/**
 * The name below is used only if the default settings give no model. The schema's default and the
 * model stored at the start both come from here, so they agree.
 */
export const DEFAULT_MODEL =
  ofType("string", DEFAULT_SETTINGS.agent_settings.llm?.model) ??
  "velquin/claude-opus-4-5-20251101";

/**
 * What a row may add to the usual values. All of it is optional, and `choices` are plain texts
 * here, which createSection turns into pairs.
 */
type FieldDetails = Partial<
  Pick<SettingsField, "description" | "depends_on" | "secret" | "required">
> & {
  choices?: string[];
};

/** A field before it knows its section. */
type FieldRow = [
  key: string,
  label: string,
  type: SettingsField["value_type"],
  standard: SettingsField["default"],
  prominence: SettingsField["prominence"],
  details?: FieldDetails,
];

/**
 * The details are spread after the usual values, so that they win, and `choices` follows the
 * details, so that pairs replace the plain texts: "head" becomes the label "head" with the value
 * "head". A field without choices gets an empty list. The key and label of the section are copied
 * into each of its fields.
 */
const createSection = (key: string, label: string, rows: FieldRow[]): SettingsSection => ({
  key,
  label,
  fields: rows.map(([field, fieldLabel, value_type, standard, prominence, details]) => ({
    key: field,
    label: fieldLabel,
    // The page has texts of its own for most fields.
    description: null,
    section: key,
    section_label: label,
    value_type,
    default: standard,
    depends_on: [],
    prominence,
    secret: false,
    required: false,
    ...details,
    choices: (details?.choices ?? []).map((choice) => ({ label: choice, value: choice })),
  })),
});

/**
 * These constants are shared parts of details. A row spreads two of them where both apply, as the
 * critic's API key does with CRITIC and SECRET.
 */
const SECRET = { secret: true };
const REQUIRED = { required: true };
const CRITIC = { depends_on: ["verification.critic_enabled"] };
/**
 * Needs both the critic and the refinement. The list is built whole, because spreading two details
 * that each have `depends_on` would keep only the last one.
 */
const REFINEMENT = {
  depends_on: [...CRITIC.depends_on, "verification.enable_iterative_refinement"],
};

/**
 * The entries in `depends_on` are plain texts that name keys of this schema. No type ties the two
 * together, so whoever renames "verification.critic_enabled" has to change CRITIC as well.
 */
export const AGENT_SETTINGS_SCHEMA: SettingsSchema = {
  model_name: "AgentSettings",
  sections: [
    createSection("general", "General", [
      ["tool_concurrency_limit", "Parallel tool calls", "integer", 1, "major"],
    ]),
    createSection("llm", "LLM", [
      ["llm.model", "Model", "string", DEFAULT_MODEL, "critical", REQUIRED],
      ["llm.api_key", "API Key", "string", null, "critical", SECRET],
      ["llm.base_url", "Base URL", "string", null, "critical"],
      ["llm.temperature", "Temperature", "number", null, "minor"],
    ]),
    createSection("verification", "Verification", [
      ["verification.critic_enabled", "Enable Critic", "boolean", false, "critical"],
      [
        "verification.critic_mode",
        "Critic Mode",
        "string",
        "finish_and_message",
        "major",
        { ...CRITIC, choices: ["finish_and_message", "all_actions"] },
      ],
      [
        "verification.enable_iterative_refinement",
        "Enable Iterative Refinement",
        "boolean",
        false,
        "critical",
        CRITIC,
      ],
      [
        "verification.critic_api_key",
        "Critic API Key",
        "string",
        null,
        "critical",
        { ...CRITIC, ...SECRET },
      ],
      ["verification.critic_threshold", "Critic Threshold", "number", 0.6, "minor", REFINEMENT],
      [
        "verification.max_refinement_iterations",
        "Max Refinement Iterations",
        "integer",
        3,
        "minor",
        REFINEMENT,
      ],
      ["verification.critic_server_url", "Critic Server URL", "string", null, "minor", CRITIC],
      ["verification.critic_model_name", "Critic Model Name", "string", null, "minor", CRITIC],
    ]),
    createSection("condenser", "Condenser", [
      [
        "condenser.enable_default_condenser",
        "Enable default condenser",
        "boolean",
        true,
        "critical",
        { ...REQUIRED, description: "Sums up the oldest part of a long conversation." },
      ],
      [
        "condenser.condenser_max_size",
        "Condenser max size",
        "integer",
        null,
        "major",
        { description: "The number of events from which on it does so." },
      ],
    ]),
    createSection("agent_context", "Memory", [
      ["agent_context.load_memory", "Persistent memory", "boolean", false, "major"],
    ]),
  ],
};

/**
 * An entry with "=" names a value besides the field, whereas the critic's entries name a field
 * alone. The value has to match one of the choices of `default_runtime`.
 */
const WORKTREE = { depends_on: ["default_runtime=worktree"] };
const DOCKER = { depends_on: ["default_runtime=docker"] };

/**
 * `worktree_base_ref` has two conditions, the runtime "worktree" and the base "ref". It repeats
 * the first in its own list, since a `depends_on` replaces the one before it and adds nothing to
 * it.
 */
export const CONVERSATION_SETTINGS_SCHEMA: SettingsSchema = {
  model_name: "ConversationSettings",
  sections: [
    createSection("general", "General", [
      ["max_iterations", "Max iterations", "integer", 500, "major", REQUIRED],
      ["max_budget_per_run", "Default budget per conversation (USD)", "number", null, "major"],
    ]),
    createSection("verification", "Verification", [
      ["confirmation_mode", "Confirmation mode", "boolean", false, "major", REQUIRED],
      [
        "security_analyzer",
        "Security analyzer",
        "string",
        "llm",
        "major",
        { choices: ["llm", "none"], depends_on: ["confirmation_mode"] },
      ],
    ]),
    createSection("runtime", "Runtime", [
      [
        "default_runtime",
        "Default runtime",
        "string",
        "local",
        "major",
        { choices: ["local", "worktree", "docker"] },
      ],
      [
        "worktree_base",
        "Create worktrees from",
        "string",
        "default_branch",
        "major",
        { ...WORKTREE, choices: ["default_branch", "head", "ref"] },
      ],
      [
        "worktree_base_ref",
        "Ref",
        "string",
        null,
        "major",
        { depends_on: [...WORKTREE.depends_on, "worktree_base=ref"] },
      ],
      ["worktree_branch_prefix", "Branch name prefix", "string", "velquin/", "major", WORKTREE],
      ["container_memory", "Container memory limit", "string", null, "major", DOCKER],
      ["container_cpus", "Container CPU limit", "number", null, "major", DOCKER],
      ["container_browser", "Browser in containers", "boolean", true, "major", DOCKER],
    ]),
  ],
};
