/*
 * Describes the settings forms for agents and for conversations as plain data: sections of fields,
 * each with a key, a type, a default and the conditions under which it counts. Both schemas are
 * built once, when the module loads, by nested calls that run from the inside out: `field` makes
 * an entry, `only` adds conditions and `section` stamps it with its section. Nothing here checks a
 * value that a user sends. The default model and the reasoning efforts come from the module of the
 * stored settings, so that form and check agree on them.
 */
import type { SettingsField, SettingsSchema } from "@velquin/agent-server-client";
import { defaultModel, reasoningEfforts } from "./stored-settings.ts";

/**
 * A field that doesn't know its section yet: `section` adds the two omitted properties, so that no
 * call of `field` has to repeat them.
 */
type Field = Omit<SettingsField, "section" | "section_label">;

/**
 * Without `details` a field has no choices, isn't secret and isn't required. `depends_on` starts
 * empty, and `only` extends it later. A choice serves as its own label, so "low" is both label and
 * value. The default isn't compared with `choices` here, so the two must be kept in step by hand.
 */
const field = (
  key: string,
  label: string,
  value_type: Field["value_type"],
  value: Field["default"],
  prominence: Field["prominence"],
  details: { choices?: readonly string[]; secret?: true; required?: true } = {},
): Field => ({
  key,
  label,
  description: null,
  value_type,
  default: value,
  choices: (details.choices ?? []).map((choice) => ({ label: choice, value: choice })),
  depends_on: [],
  prominence,
  secret: details.secret ?? false,
  required: details.required ?? false,
});

/** Fields that only count while the condition holds: "key" for a true value, or "key=text". */
const only = (condition: string, fields: Field[]): Field[] =>
  fields.map((inner) => ({ ...inner, depends_on: [condition, ...inner.depends_on] }));

/**
 * Copies the fields rather than changing them. The section key is no prefix of the field keys:
 * `max_iterations` stands under "general", while `llm.model` carries its own path.
 */
const section = (key: string, label: string, fields: Field[]) => ({
  key,
  label,
  fields: fields.map((inner) => ({ ...inner, section: key, section_label: label })),
});

/**
 * As a `const` it keeps the literal type "string" instead of widening to any string.
 */
const text = "string";

/**
 * Nested `only` calls add up, the outer condition first: `verification.critic_threshold` ends with
 * `depends_on` of ["verification.critic_enabled", "verification.enable_iterative_refinement"]. A
 * null default presets nothing. The condenser's 240 also stands in the first agent settings of
 * stored-settings.ts as a number of its own, so a change belongs in both places.
 */
export const agentSettingsSchema: SettingsSchema = {
  model_name: "AgentSettings",
  sections: [
    section("general", "General", [
      field("tool_concurrency_limit", "Parallel tool calls", "integer", 1, "major"),
    ]),
    section("llm", "LLM", [
      field("llm.model", "Model", text, defaultModel, "critical", { required: true }),
      field("llm.api_key", "API Key", text, null, "critical", { secret: true }),
      field("llm.base_url", "Base URL", text, null, "critical"),
      field("llm.temperature", "Temperature", "number", null, "minor"),
      field("llm.top_p", "Top P", "number", null, "minor"),
      field("llm.stream", "Stream", "boolean", true, "minor"),
      field("llm.reasoning_effort", "Reasoning Effort", text, null, "major", {
        choices: reasoningEfforts,
      }),
      field("llm.disable_vision", "Disable Vision", "boolean", null, "minor"),
      field("llm.max_input_tokens", "Max Input Tokens", "integer", null, "minor"),
      field("llm.max_output_tokens", "Max Output Tokens", "integer", null, "minor"),
      field("llm.input_cost_per_token", "Input Cost Per Token", "number", null, "minor"),
      field("llm.output_cost_per_token", "Output Cost Per Token", "number", null, "minor"),
      field("llm.timeout", "Timeout", "integer", null, "minor"),
      field("llm.num_retries", "Number of Retries", "integer", null, "minor"),
      field("llm.extra_headers", "Extra Headers", "object", null, "minor", { secret: true }),
    ]),
    section("verification", "Verification", [
      field("verification.critic_enabled", "Enable Critic", "boolean", false, "critical"),
      ...only("verification.critic_enabled", [
        field("verification.critic_mode", "Critic Mode", text, "finish_and_message", "major", {
          choices: ["finish_and_message", "all_actions"],
        }),
        field(
          "verification.enable_iterative_refinement",
          "Enable Iterative Refinement",
          "boolean",
          false,
          "critical",
        ),
        field("verification.critic_api_key", "Critic API Key", text, null, "critical", {
          secret: true,
        }),
        ...only("verification.enable_iterative_refinement", [
          field("verification.critic_threshold", "Critic Threshold", "number", 0.6, "minor"),
          field(
            "verification.max_refinement_iterations",
            "Max Refinement Iterations",
            "integer",
            3,
            "minor",
          ),
        ]),
        field("verification.critic_server_url", "Critic Server URL", text, null, "minor"),
        field("verification.critic_model_name", "Critic Model Name", text, null, "minor"),
      ]),
    ]),
    section("condenser", "Condenser", [
      field("condenser.enabled", "Enable condenser", "boolean", true, "critical", {
        required: true,
      }),
      field("condenser.max_size", "Condenser max size", "integer", 240, "major"),
    ]),
    section("agent_context", "Memory", [
      field("agent_context.load_memory", "Persistent memory", "boolean", false, "major"),
    ]),
  ],
};

/**
 * `worktree_base_ref` has the "key=text" form nested: it depends on ["default_runtime=worktree",
 * "worktree_base=ref"], so with the default runtime "local" it doesn't count. The text after the
 * equals sign must match a choice of the field that it names, so renaming a choice means changing
 * the condition too.
 */
export const conversationSettingsSchema: SettingsSchema = {
  model_name: "ConversationSettings",
  sections: [
    section("general", "General", [
      field("max_iterations", "Max iterations", "integer", 500, "major", { required: true }),
      field("max_budget_per_run", "Default budget per conversation (USD)", "number", null, "major"),
    ]),
    section("verification", "Verification", [
      field("confirmation_mode", "Confirmation mode", "boolean", false, "major", {
        required: true,
      }),
      ...only("confirmation_mode", [
        field("security_analyzer", "Security analyzer", text, "llm", "major", {
          choices: ["llm", "none"],
        }),
      ]),
    ]),
    section("runtime", "Runtime", [
      field("default_runtime", "Default runtime", text, "local", "major", {
        choices: ["local", "worktree", "docker"],
      }),
      ...only("default_runtime=worktree", [
        field("worktree_base", "Create worktrees from", text, "default_branch", "major", {
          choices: ["default_branch", "head", "ref"],
        }),
        ...only("worktree_base=ref", [field("worktree_base_ref", "Ref", text, null, "major")]),
        field("worktree_branch_prefix", "Branch name prefix", text, "velquin/", "major"),
      ]),
      ...only("default_runtime=docker", [
        field("container_memory", "Container memory limit", text, null, "major"),
        field("container_cpus", "Container CPU limit", "number", null, "major"),
        field("container_browser", "Browser in containers", "boolean", true, "major"),
      ]),
    ]),
  ],
};
