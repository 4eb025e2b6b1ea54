import type { SelectedTool } from "@velquin/agent-server-client";
import type { SkillEnablement } from "#/utils/extensions/skill-enablement.ts";
import { FIRST_ROUTER } from "#/utils/profiles/meta-profile-config.ts";
import type { AgentSettingsOverride } from "../profile-to-agent-settings-override.ts";

/** Everything, as it comes, or a choice of it. */
export type ScopeMode = "standard" | "custom";

/** Of the secrets or servers that an agent may use. */
export type ScopeChoice = { mode: ScopeMode; names: string[] };

export type SystemPromptMode = "standard" | "append" | "custom";

/** What the form has to remember, apart from what belongs to an external agent. */
export type AgentSettingsState = {
  mcp: ScopeChoice;
  secrets: ScopeChoice;
  /** Null stands for the server's standard tools, until the user chooses. */
  tools: { mode: ScopeMode; names: string[] | null };
  systemPrompt: { mode: SystemPromptMode; text: string };
  /** Null while nobody has typed. */
  toolConcurrency: string | null;
  /** Null while nobody has switched any. */
  skills: SkillEnablement | null;
  /** The name of a model router; null for none. */
  router: string | null;
};

export function toScopeChoice(refs: string[] | null | undefined): ScopeChoice {
  return refs ? { mode: "custom", names: refs } : { mode: "standard", names: [] };
}

function sameNames(one: string[], other: string[]): boolean {
  const names = new Set(one);
  return names.size === new Set(other).size && other.every((name) => names.has(name));
}

const sameScope = (one: ScopeChoice, other: ScopeChoice): boolean =>
  one.mode === other.mode && (one.mode === "standard" || sameNames(one.names, other.names));

/** The list with the name, at its end, or without it. */
export function withName(names: string[], name: string, isWanted: boolean): string[] {
  const others = names.filter((other) => other !== name);
  return isWanted ? [...others, name] : others;
}

function toSystemPrompt(persona?: string | null, suffix?: string | null) {
  if (persona) return { mode: "custom" as const, text: persona };
  return { mode: suffix ? ("append" as const) : ("standard" as const), text: suffix ?? "" };
}

const toToolNames = (tools: SelectedTool[]) => [...new Set(tools.map(({ name }) => name))];

export function seedAgentSettingsState(override: AgentSettingsOverride | null): AgentSettingsState {
  const agent = override?.agent_kind === "velquin" ? override : undefined;
  return {
    mcp: toScopeChoice(override?.mcp_server_refs),
    secrets: toScopeChoice(override?.secret_refs),
    tools: agent?.tools
      ? { mode: "custom", names: toToolNames(agent.tools) }
      : { mode: "standard", names: null },
    systemPrompt: toSystemPrompt(agent?.persona, agent?.system_message_suffix),
    toolConcurrency: null,
    skills: null,
    router: agent?.enable_classify_and_switch_llm_tool
      ? (agent.meta_profile_ref ?? FIRST_ROUTER)
      : null,
  };
}

/** Whether agents of any kind would get something else than before. */
export function hasScopeChanged(state: AgentSettingsState, loaded: AgentSettingsState): boolean {
  return !sameScope(state.mcp, loaded.mcp) || !sameScope(state.secrets, loaded.secrets);
}

export function haveToolsChanged({ tools }: AgentSettingsState, loaded: AgentSettingsState) {
  if (tools.mode !== loaded.tools.mode) return true;
  return tools.mode === "custom" && !sameNames(tools.names ?? [], loaded.tools.names ?? []);
}

export function hasSystemPromptChanged(
  { systemPrompt: { mode, text } }: AgentSettingsState,
  { systemPrompt: loaded }: AgentSettingsState,
): boolean {
  return mode !== loaded.mode || (mode !== "standard" && text !== loaded.text);
}
