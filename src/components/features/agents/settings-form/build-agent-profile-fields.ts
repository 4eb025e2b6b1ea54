import type { AgentProfileDraft, SelectedTool, SettingsField } from "@velquin/agent-server-client";
import { formatAcpCommandLine } from "#/utils/acp/command-line.ts";
import { type SkillEnablement, toProfileSkillFields } from "#/utils/extensions/skill-enablement.ts";
import { coerceFieldValue } from "#/utils/settings-schema/field-values.ts";
import type { ScopeMode, SystemPromptMode } from "./agent-settings-state.ts";

type AgentProfileForm = {
  isAcp: boolean;
  selectedPreset: string;
  isDefaultProviderCommand: boolean;
  commandTokens: string[];
  acpModel: string;
  acpEffort?: string;
  loadedAcpEffort?: string;
  mcpMode: ScopeMode;
  selectedMcpServers: string[];
  secretsMode: ScopeMode;
  selectedSecrets: string[];
  secretRefsSupportedOnProfile: boolean;
  /** Absent where the profile keeps what it has. */
  skillEnablement?: SkillEnablement;
  toolsMode?: ScopeMode;
  selectedTools?: string[];
  /** Their parameters, which the form doesn't show, stay. */
  loadedTools?: SelectedTool[];
  toolCatalogLoaded?: boolean;
  /** A name, or null for none; absent when it has not changed. */
  router?: string | null;
  systemPromptMode: SystemPromptMode;
  systemPromptText: string;
  systemPromptEditable: boolean;
  condenser?: Record<string, unknown>;
  verification?: Record<string, unknown>;
  /** Absent where the backend has no such setting. */
  toolConcurrencyField: SettingsField | null;
  toolConcurrency: string;
};

type VelquinFields = Partial<Extract<AgentProfileDraft, { agent_kind: "velquin" }>>;

/** These hand out tasks, which have to be kept track of. */
const TOOLS_WITH_TASKS = ["task_tool_set", "workflow_tool_set"];
const TASK_TRACKER = "task_tracker";

function buildTools({
  toolsMode = "standard",
  selectedTools = [],
  loadedTools = [],
}: AgentProfileForm): SelectedTool[] | null {
  if (toolsMode === "standard") return null;
  const needsTracker = TOOLS_WITH_TASKS.some((name) => selectedTools.includes(name));
  const names = new Set(needsTracker ? [...selectedTools, TASK_TRACKER] : selectedTools);
  return [...names].map((name) => ({
    name,
    params: loadedTools.find((tool) => tool.name === name)?.params ?? {},
  }));
}

function buildSystemPrompt({ systemPromptMode: mode, systemPromptText }: AgentProfileForm) {
  const text = systemPromptText.trim() ? systemPromptText : null;
  return {
    system_message_suffix: mode === "append" ? text : null,
    persona: mode === "custom" ? text : null,
  };
}

function buildToolConcurrencyLimit(field: SettingsField, text: string): number {
  const limit = coerceFieldValue(field, text) ?? field.default;
  return typeof limit === "number" ? limit : 1;
}

function buildAcpFields({
  selectedPreset,
  isDefaultProviderCommand,
  commandTokens,
  acpModel,
  acpEffort = "",
  loadedAcpEffort = "",
}: AgentProfileForm) {
  const isPresetCommand = isDefaultProviderCommand && selectedPreset !== "custom";
  return {
    acp_server: selectedPreset,
    acp_model: acpModel.trim() || null,
    // Older servers don't know the field, which is so left out unless there is something to say.
    ...((acpEffort || loadedAcpEffort) && { acp_effort: acpEffort || null }),
    acp_command: isPresetCommand ? null : formatAcpCommandLine(commandTokens) || null,
    acp_args: null,
  };
}

function buildVelquinFields(form: AgentProfileForm): VelquinFields {
  const { skillEnablement, condenser, verification, router, toolConcurrencyField } = form;
  return {
    ...(skillEnablement && toProfileSkillFields(skillEnablement)),
    ...(form.systemPromptEditable && buildSystemPrompt(form)),
    ...(condenser && { condenser }),
    ...(verification && { verification }),
    ...(form.toolCatalogLoaded && { tools: buildTools(form) }),
    ...(router !== undefined && {
      enable_classify_and_switch_llm_tool: router !== null,
      meta_profile_ref: router,
    }),
    ...(toolConcurrencyField && {
      tool_concurrency_limit: buildToolConcurrencyLimit(toolConcurrencyField, form.toolConcurrency),
    }),
  };
}

/**
 * What the form says of a profile. Fields that it can't judge are left out, so that the profile keeps
 * them. Throws what the user got wrong.
 */
export function buildAgentProfileFields(form: AgentProfileForm): AgentProfileDraft {
  const references = {
    mcp_server_refs: form.mcpMode === "custom" ? form.selectedMcpServers : null,
    ...(form.secretRefsSupportedOnProfile && {
      secret_refs: form.secretsMode === "custom" ? form.selectedSecrets : null,
    }),
  };
  return form.isAcp
    ? { agent_kind: "acp", ...references, ...buildAcpFields(form) }
    : { agent_kind: "velquin", ...references, ...buildVelquinFields(form) };
}
