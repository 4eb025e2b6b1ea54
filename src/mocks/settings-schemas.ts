import type { SettingsField, SettingsSchema, SettingsSection } from "@velquin/agent-server-client";
import { DEFAULT_SETTINGS } from "#/api/settings/settings.ts";
import { ofType } from "#/utils/data/of-type.ts";

export const DEFAULT_MODEL =
  ofType("string", DEFAULT_SETTINGS.agent_settings.llm?.model) ??
  "velquin/claude-opus-4-5-20251101";

type FieldDetails = Partial<
  Pick<SettingsField, "depends_on" | "prominence" | "secret" | "required">
> & {
  choices?: string[];
};

/** A field before it knows its section. */
type FieldRow = [
  key: string,
  label: string,
  description: string,
  type: SettingsField["value_type"],
  standard: SettingsField["default"],
  details?: FieldDetails,
];

const createSection = (key: string, label: string, rows: FieldRow[]): SettingsSection => ({
  key,
  label,
  fields: rows.map(([field, fieldLabel, description, value_type, standard, details]) => ({
    key: field,
    label: fieldLabel,
    description,
    section: key,
    section_label: label,
    value_type,
    default: standard,
    depends_on: [],
    prominence: "major",
    secret: false,
    required: false,
    ...details,
    choices: (details?.choices ?? []).map((choice) => ({ label: choice, value: choice })),
  })),
});

const CRITIC = ["verification.critic_enabled"];
const REFINEMENT = [...CRITIC, "verification.enable_iterative_refinement"];

export const AGENT_SETTINGS_SCHEMA: SettingsSchema = {
  model_name: "AgentSettings",
  sections: [
    createSection("general", "General", [
      [
        "tool_concurrency_limit",
        "Parallel tool calls",
        "How many tools the agent may run at once.",
        "integer",
        1,
      ],
    ]),
    createSection("llm", "LLM", [
      [
        "llm.model",
        "Model",
        "The language model that the agent works with.",
        "string",
        DEFAULT_MODEL,
        { prominence: "critical", required: true },
      ],
      [
        "llm.api_key",
        "API Key",
        "The key of the model's provider.",
        "string",
        null,
        { prominence: "critical", secret: true },
      ],
      [
        "llm.base_url",
        "Base URL",
        "Where the provider answers, if not at its usual address.",
        "string",
        null,
        { prominence: "critical" },
      ],
      [
        "llm.temperature",
        "Temperature",
        "How freely the model chooses its words.",
        "number",
        null,
        { prominence: "minor" },
      ],
    ]),
    createSection("verification", "Verification", [
      [
        "verification.critic_enabled",
        "Enable Critic",
        "Has a second model judge the agent's work.",
        "boolean",
        false,
        { prominence: "critical" },
      ],
      [
        "verification.critic_mode",
        "Critic Mode",
        "What the critic judges.",
        "string",
        "finish_and_message",
        { choices: ["finish_and_message", "all_actions"], depends_on: CRITIC },
      ],
      [
        "verification.enable_iterative_refinement",
        "Enable Iterative Refinement",
        "Sends the agent back to work while the critic is not content.",
        "boolean",
        false,
        { prominence: "critical", depends_on: CRITIC },
      ],
      [
        "verification.critic_api_key",
        "Critic API Key",
        "The key of the critic's provider.",
        "string",
        null,
        { prominence: "critical", secret: true, depends_on: CRITIC },
      ],
      [
        "verification.critic_threshold",
        "Critic Threshold",
        "The score from which on the critic is content.",
        "number",
        0.6,
        { prominence: "minor", depends_on: REFINEMENT },
      ],
      [
        "verification.max_refinement_iterations",
        "Max Refinement Iterations",
        "How often the agent is sent back at most.",
        "integer",
        3,
        { prominence: "minor", depends_on: REFINEMENT },
      ],
      [
        "verification.critic_server_url",
        "Critic Server URL",
        "Where the critic answers.",
        "string",
        null,
        { prominence: "minor", depends_on: CRITIC },
      ],
      [
        "verification.critic_model_name",
        "Critic Model Name",
        "The model that judges.",
        "string",
        null,
        { prominence: "minor", depends_on: CRITIC },
      ],
    ]),
    createSection("condenser", "Condenser", [
      [
        "condenser.enable_default_condenser",
        "Enable default condenser",
        "Sums up the oldest part of a long conversation.",
        "boolean",
        true,
        { prominence: "critical", required: true },
      ],
      [
        "condenser.condenser_max_size",
        "Condenser max size",
        "The number of events from which on it does so.",
        "integer",
        null,
      ],
    ]),
    createSection("agent_context", "Memory", [
      [
        "agent_context.load_memory",
        "Persistent memory",
        "Lets the agent remember things from one conversation to the next.",
        "boolean",
        false,
      ],
    ]),
  ],
};

const WORKTREE = "default_runtime=worktree";
const DOCKER = { depends_on: ["default_runtime=docker"] };

export const CONVERSATION_SETTINGS_SCHEMA: SettingsSchema = {
  model_name: "ConversationSettings",
  sections: [
    createSection("general", "General", [
      [
        "max_iterations",
        "Max iterations",
        "How many steps the agent may take for one message.",
        "integer",
        500,
        { required: true },
      ],
      [
        "max_budget_per_run",
        "Default budget per conversation (USD)",
        "What a conversation may cost before it stops.",
        "number",
        null,
      ],
    ]),
    createSection("verification", "Verification", [
      [
        "confirmation_mode",
        "Confirmation mode",
        "Asks you before the agent does something risky.",
        "boolean",
        false,
        { required: true },
      ],
      [
        "security_analyzer",
        "Security analyzer",
        "Who judges how risky an action is.",
        "string",
        "llm",
        { choices: ["llm", "none"], depends_on: ["confirmation_mode"] },
      ],
    ]),
    createSection("runtime", "Runtime", [
      [
        "default_runtime",
        "Default runtime",
        "Where the agent works.",
        "string",
        "local",
        { choices: ["local", "worktree", "docker"] },
      ],
      [
        "worktree_base",
        "Create worktrees from",
        "The commit that a new worktree begins with.",
        "string",
        "default_branch",
        { choices: ["default_branch", "head", "ref"], depends_on: [WORKTREE] },
      ],
      [
        "worktree_base_ref",
        "Ref",
        "The branch, tag or commit.",
        "string",
        null,
        { depends_on: [WORKTREE, "worktree_base=ref"] },
      ],
      [
        "worktree_branch_prefix",
        "Branch name prefix",
        "What the names of the agent's branches begin with.",
        "string",
        "velquin/",
        { depends_on: [WORKTREE] },
      ],
      ["container_memory", "Container memory limit", "Such as 4g.", "string", null, DOCKER],
      [
        "container_cpus",
        "Container CPU limit",
        "The number of processors that a container may use.",
        "number",
        null,
        DOCKER,
      ],
      [
        "container_browser",
        "Browser in containers",
        "Gives the agent a browser there.",
        "boolean",
        true,
        DOCKER,
      ],
    ]),
  ],
};
