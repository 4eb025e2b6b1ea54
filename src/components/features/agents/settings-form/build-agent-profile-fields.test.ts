/*
 * Checks which fields the form writes into a profile, and which it leaves out. Each case lays a
 * small change over one untouched form, builds the fields and compares the whole result, so a key
 * too many fails just as a missing one does. A second test covers input for the number of parallel
 * tool calls that has to be refused with an error.
 */
import type { SettingsField } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { buildAgentProfileFields } from "./build-agent-profile-fields.ts";

/**
 * Taken from the function's own parameter, since the form's type is not exported.
 */
type Form = Parameters<typeof buildAgentProfileFields>[0];

/**
 * The default of 2 is what an empty text ends up as, so the expected results below carry a limit
 * of 2.
 */
const toolConcurrencyField: SettingsField = {
  key: "tool_concurrency_limit",
  label: "Parallel tool calls",
  description: null,
  section: "general",
  section_label: "General",
  value_type: "integer",
  default: 2,
  choices: [],
  depends_on: [],
  prominence: "major",
  secret: false,
  required: false,
};

/**
 * Leaves out the optional parts, such as toolCatalogLoaded, router and skillEnablement. Their keys
 * must then be absent from the result, not null, because an absent key means that the profile
 * keeps what it has.
 */
const untouched: Form = {
  isAcp: false,
  selectedPreset: "codex",
  isDefaultProviderCommand: true,
  commandTokens: ["codex", "--acp"],
  acpModel: "",
  mcpMode: "standard",
  selectedMcpServers: [],
  secretsMode: "standard",
  selectedSecrets: [],
  secretRefsSupportedOnProfile: true,
  systemPromptMode: "standard",
  systemPromptText: "",
  systemPromptEditable: true,
  toolConcurrencyField,
  toolConcurrency: "",
};
/**
 * Null in the two reference lists stands for the standard mode, that is, no restriction; an empty
 * list would mean a custom choice of nothing.
 */
const velquin = {
  agent_kind: "velquin",
  mcp_server_refs: null,
  secret_refs: null,
  persona: null,
  system_message_suffix: null,
  tool_concurrency_limit: 2,
};
/**
 * The command is null although the form has tokens, because a preset with its default command
 * needs none written down.
 */
const acp = {
  agent_kind: "acp",
  mcp_server_refs: null,
  secret_refs: null,
  acp_server: "codex",
  acp_model: null,
  acp_command: null,
  acp_args: null,
};

// In the case with tools, task_tool_set brings in task_tracker at the end though nobody selected
// it, while glob keeps its loaded depth of 1. Blank space around a persona survives, but " fast "
// as a model is trimmed. The router "pro" leaves no trace on an external agent.
test.each<[string, Partial<Form>, Record<string, unknown>]>([
  ["what nobody touched", {}, velquin],
  [
    "a cloud",
    {
      secretRefsSupportedOnProfile: false,
      systemPromptEditable: false,
      toolConcurrencyField: null,
      mcpMode: "custom",
      selectedMcpServers: ["git"],
    },
    { agent_kind: "velquin", mcp_server_refs: ["git"] },
  ],
  [
    "tools that hand out tasks",
    {
      toolCatalogLoaded: true,
      toolsMode: "custom",
      selectedTools: ["task_tool_set", "glob"],
      loadedTools: [{ name: "glob", params: { depth: 1 } }],
    },
    {
      ...velquin,
      tools: [
        { name: "task_tool_set", params: {} },
        { name: "glob", params: { depth: 1 } },
        { name: "task_tracker", params: {} },
      ],
    },
  ],
  [
    "a persona",
    { systemPromptMode: "custom", systemPromptText: " Pirate\n" },
    { ...velquin, persona: " Pirate\n" },
  ],
  [
    "more instructions",
    { systemPromptMode: "append", systemPromptText: "Be brief." },
    { ...velquin, system_message_suffix: "Be brief." },
  ],
  [
    "a router taken away",
    { router: null },
    { ...velquin, enable_classify_and_switch_llm_tool: false, meta_profile_ref: null },
  ],
  ["an external agent as it comes", { isAcp: true, router: "pro" }, acp],
  [
    "an external agent with a command, a model and without its effort",
    {
      isAcp: true,
      selectedPreset: "custom",
      isDefaultProviderCommand: false,
      acpModel: " fast ",
      loadedAcpEffort: "high",
    },
    {
      ...acp,
      acp_server: "custom",
      acp_command: "codex --acp",
      acp_model: "fast",
      acp_effort: null,
    },
  ],
])("the profile says of %s only what the form knows", (_case, change, fields) => {
  // toEqual treats a key holding undefined like an absent one, but tells null from absent, which
  // is the difference that matters here.
  expect(buildAgentProfileFields({ ...untouched, ...change })).toEqual(fields);
});

// The error comes out of the build itself, so a caller has to be ready for a throw before it has
// anything to save.
test("a number that makes no sense is told", () => {
  const build = (toolConcurrency: string) =>
    buildAgentProfileFields({ ...untouched, toolConcurrency });
  expect(() => build("0")).toThrow("must be at least 1");
  expect(() => build("many")).toThrow("Expected a numeric value");
});
