/*
 * Builds the request that starts a planner. The asynchronous entry point gathers settings, saved
 * secrets and the skills of the parent's agent profile, chooses the model and checks that it can
 * be used. It then hands everything to a synchronous builder, which asks no server for settings
 * and fills in the fixed rules of a planning run. The agent part is built separately, because the
 * model settings appear in it twice: for the agent and for its condenser.
 */
import type { SecretSummary, StartPlanningRequest } from "@velquin/agent-server-client";
import { buildAgentContext } from "#/api/agent-server-adapter/bundled-skills.ts";
import {
  buildCustomSecrets,
  readSecretsForStart,
} from "#/api/agent-server-adapter/custom-secrets.ts";
import {
  assertSubscriptionAuthReady,
  buildNormalizedLlmSettings,
} from "#/api/agent-server-adapter/llm-settings.ts";
import {
  resolveAgentProfileLlmSettings,
  resolveAgentProfileSkillEnablement,
  resolveLlmProfileSettings,
} from "#/api/agent-server-adapter/profile-lookups.ts";
import {
  resolveMaxBudgetPerRun,
  resolveMaxIterations,
} from "#/api/agent-server-adapter/run-settings.ts";
import {
  buildExecutionWorkspace,
  buildInitialMessage,
} from "#/api/agent-server-adapter/start-conversation-request.ts";
import {
  type ConversationStartSettings,
  SettingsService,
} from "#/api/settings/settings-service.ts";
import { LOCAL_PLANNER_PARENT_TAG_KEY } from "#/utils/conversations/conversation-tags.ts";
import { buildPlanPath } from "#/utils/conversations/plan-file.ts";
import { PLAN_STRUCTURE_TEXT, PLANNING_AGENT_INSTRUCTION } from "./planning-instructions.ts";

/**
 * The working directory counts twice: the plan's path is derived from it, and so is the workspace
 * that the agent runs in.
 */
type PlanningOptions = {
  parentConversationId: string;
  workingDir: string;
  executionRuntime?: string;
  initialMessage?: string;
};

/** The agent may look at everything in its directory, and write only the plan. */
function buildPlanningAgent(
  { agentSettings, skillEnablement }: ConversationStartSettings,
  workingDir: string,
): StartPlanningRequest["agent"] {
  // Streaming is set after the spread, so it is on whatever the settings say. The condenser below
  // gets a copy of these settings that differs in its usage id.
  const llm = { ...buildNormalizedLlmSettings(agentSettings.llm), stream: true };
  const context = buildAgentContext(agentSettings, skillEnablement);
  // The planning text comes first. A missing suffix is filtered out before the join, as it would
  // otherwise leave blank lines at the end.
  const suffixes = [PLANNING_AGENT_INSTRUCTION, context.system_message_suffix];
  return {
    kind: "Agent",
    llm,
    tools: [
      { name: "glob", params: {} },
      { name: "grep", params: {} },
      { name: "planning_file_editor", params: { plan_path: buildPlanPath(workingDir) } },
    ],
    system_prompt_filename: "system_prompt_planning.j2",
    system_prompt_kwargs: { plan_structure: PLAN_STRUCTURE_TEXT },
    agent_context: { ...context, system_message_suffix: suffixes.filter(Boolean).join("\n\n") },
    condenser: {
      kind: "LLMSummarizingCondenser",
      llm: { ...llm, usage_id: "planning_condenser" },
      max_size: 100,
      keep_first: 6,
    },
  };
}

/**
 * The parent is named twice, as the parent id and in a tag. The tag does more than link the two:
 * conversations that carry it are left out of the search list. The model must already be chosen in
 * the settings passed here, since they are used as they come.
 */
export function buildStartPlanningConversationRequest(
  { parentConversationId, workingDir, executionRuntime, initialMessage }: PlanningOptions,
  settings: ConversationStartSettings,
  savedSecrets: SecretSummary[],
): StartPlanningRequest {
  const { max_iterations, max_budget_per_run } = settings.conversationSettings;
  return {
    agent: buildPlanningAgent(settings, workingDir),
    workspace: buildExecutionWorkspace(workingDir, executionRuntime),
    client_tools: [],
    confirmation_policy: { kind: "NeverConfirm" },
    max_iterations: resolveMaxIterations(max_iterations),
    max_budget_per_run: resolveMaxBudgetPerRun(max_budget_per_run),
    stuck_detection: true,
    autotitle: false,
    worktree: false,
    parent_conversation_id: parentConversationId,
    tags: { [LOCAL_PLANNER_PARENT_TAG_KEY]: parentConversationId },
    initial_message: buildInitialMessage(initialMessage),
    secrets_encrypted: true,
    secrets: buildCustomSecrets(savedSecrets),
  };
}

/**
 * The planner runs the model that its parent runs now: the one it switched to, else that of its agent
 * profile, else the one of the settings.
 */
export async function buildStartPlanningConversationRequestWithEncryptedSettings(
  options: PlanningOptions & {
    /**
     * Null when the parent is unknown or its agent is of another kind. The choice of the model
     * then moves on to the agent profile.
     */
    parentActiveProfileName: string | null;
    parentAgentProfileId: string | null;
  },
): Promise<StartPlanningRequest> {
  const { parentActiveProfileName, parentAgentProfileId } = options;
  // None of the three needs another's result, so they run at once. If one fails, no request is
  // built.
  const [settings, savedSecrets, profileSkills] = await Promise.all([
    SettingsService.getSettingsForConversation(),
    readSecretsForStart(),
    resolveAgentProfileSkillEnablement(parentAgentProfileId),
  ]);
  // The lookups run one after the other, and a later one only if it is needed. With the active
  // profile "fast" and the agent profile "a1", "a1" isn't asked for its model as long as "fast"
  // yields settings. If it yields nothing, "a1" is next, and then the general settings.
  const llm =
    (parentActiveProfileName && (await resolveLlmProfileSettings(parentActiveProfileName))) ||
    (parentAgentProfileId && (await resolveAgentProfileLlmSettings(parentAgentProfileId))) ||
    settings.agentSettings.llm;
  // Has to follow the choice, because it is the chosen model that must be ready and not the one in
  // the settings.
  await assertSubscriptionAuthReady({ llm });
  // The chosen model goes into a copy, so the settings that were read stay unchanged. The skills
  // follow the agent profile even when the model comes from the active one, and fall back to the
  // settings if the profile yields none.
  return buildStartPlanningConversationRequest(
    options,
    {
      ...settings,
      agentSettings: { ...settings.agentSettings, llm },
      skillEnablement: profileSkills ?? settings.skillEnablement,
    },
    savedSecrets,
  );
}
