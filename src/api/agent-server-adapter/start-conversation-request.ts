/*
 * Builds the request that starts a conversation on an agent server. The asynchronous entry point
 * first refuses what can't be sent, then gathers settings, secrets, server information, hooks and
 * skills at once, and makes sure that the backend is still the same. It hands the results to a
 * synchronous builder, which merges them with the launch's own options and sends nothing itself.
 * Much depends on the kind of agent: it decides on the tools, the tags and where the texts for
 * setting up an automation go.
 */
import { AUTOMATION_SETUP_SYSTEM_SUFFIX } from "#/utils/automations/automation-setup-suffix.ts";
import type {
  ClientToolDefinition,
  ConversationSettings,
  HookConfig,
  SecretSummary,
  StartConversationRequest,
  UserMessage,
} from "@velquin/agent-server-client";
import { getAgentServerWorkingDir } from "#/api/agent-server-config.ts";
import { buildAutomationFormUpdateClientTool } from "#/api/automation-form-client-tool.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { fetchBackendServerInfo } from "#/api/conversation-server-info.ts";
import { assertActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { type ApproveHooks, HooksService } from "#/api/hooks-service.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { LAUNCH_CHILD_CONVERSATION_TOOL_NAME } from "#/constants/child-conversation.ts";
import { LAUNCH_CHILD_CONVERSATION_CLIENT_TOOL } from "#/api/child-conversation-client-tool.ts";
import { REQUEST_SECRET_CLIENT_TOOL } from "#/api/secret-request-client-tool.ts";
import { LEGACY_TAVREL_UI_TOOL_NAME, TAVREL_UI_CLIENT_TOOL_NAME } from "#/constants/tavrel-ui.ts";
import { TAVREL_UI_CLIENT_TOOL } from "#/api/tavrel-ui-client-tool.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import type { Settings } from "#/api/settings/settings.ts";
import type { LaunchPlugin } from "#/types/app-conversation.ts";
import type { AutomationCapabilities } from "#/types/automation-capabilities.ts";
import { buildAutomationSetupModeTags } from "#/utils/automations/automation-setup-tags.ts";
import {
  ACP_SERVER_TAG_KEY,
  AGENT_TAVREL_SOURCE,
  CLIENT_SOURCE_TAG_KEY,
  type ConversationTags,
} from "#/utils/conversations/conversation-tags.ts";
import { hasPluginParameters } from "#/utils/extensions/has-plugin-parameters.ts";
import { type SkillEnablement, toSkillEnablement } from "#/utils/extensions/skill-enablement.ts";
import { selectLaunchSkills } from "./bundled-skills.ts";
import { buildCustomSecrets, readSecretsForStart } from "./custom-secrets.ts";
import { resolveDefaultProfileSkillEnablement } from "./profile-lookups.ts";
import { buildRouterAtStartSystemSuffix } from "./router-at-start.ts";
import {
  buildConversationPolicySettings,
  getConversationRuntimeOptions,
  resolveMaxBudgetPerRun,
  unlessEmpty,
} from "./run-settings.ts";
import { buildRuntimeServicesSystemSuffix } from "./runtime-services.ts";

/** What a launch decides. */
export type StartConversationOptions = {
  /**
   * Just the router and skill choices; the conversation's own settings come with the surroundings.
   */
  settings: Pick<
    Settings,
    "run_router_at_conversation_start" | "enabled_skills" | "disabled_skills"
  >;
  /** The user's first message. */
  query?: string;
  /** Follow the first message. */
  conversationInstructions?: string;
  /**
   * Parameters are refused by the asynchronous entry point, since the request carries no more than
   * source, ref and path.
   */
  plugins?: LaunchPlugin[] | null;
  /** Absolute. */
  workingDir?: string;
  /** The folder whose hooks the conversation runs; null for none. */
  hooksProjectDir: string | null;
  /** Absent when nobody is watching. */
  approveHooks?: ApproveHooks;
  /**
   * Absent means yes, but a server that runs in containers gets false regardless.
   */
  worktree?: boolean;
  conversationId?: string;
  parentConversationId?: string;
  agentProfileId: string;
  /** Absent when the profile is unknown. */
  agentProfileKind?: "velquin" | "acp";
  /** The LLM profile that runs in place of the agent profile's own. */
  llmProfileOverride?: string;
  /**
   * Absent counts as no router, and the agent then isn't told to call one.
   */
  profileHasRouter?: boolean;
  /**
   * Wins over the user's setting to run the router at the start.
   */
  suppressRouterAtStart?: boolean;
  /**
   * Becomes a tag, for ACP agents alone.
   */
  acpServer?: string | null;
  titleLlmProfile?: string;
  /** The conversation sets up an automation. */
  automationSetup?: boolean;
  /**
   * Ignored unless `automationSetup` is set, like the two fields below.
   */
  automationSetupTags?: ConversationTags;
  /** The state of the form beside the chat. */
  automationSetupContext?: string;
  automationSetupCapabilities?: AutomationCapabilities | null;
};

/** What the agent server has to be asked for before. */
export type StartConversationSurroundings = {
  /** With enciphered secrets. */
  conversationSettings: ConversationSettings;
  secrets: SecretSummary[];
  /**
   * Unchecked: a value that can't be read leaves the block about services out.
   */
  runtimeServices?: unknown;
  /**
   * `docker` changes the workspace and rules out a worktree; any other value counts as local.
   */
  executionRuntime?: string;
  /**
   * Used when the conversation settings bring no hooks of their own.
   */
  workspaceHooks: HookConfig | null;
  /** Null where the settings hold the choice. */
  skillEnablement: SkillEnablement | null;
};

/** One text of several paragraphs; empty when none says anything. */
function joinParagraphs(texts: (string | false | undefined)[]): string {
  // Trimming comes before the filter, so a text of mere spaces leaves no empty paragraph. `["
  // Hello ", undefined, "Be brief."]` gives `Hello`, a blank line and `Be brief.`
  return texts
    .map((text) => (text || "").trim())
    .filter(Boolean)
    .join("\n\n");
}

/** The message that sets the agent to work; nothing when the texts are blank. */
export function buildInitialMessage(...texts: (string | undefined)[]): UserMessage | undefined {
  const text = joinParagraphs(texts);
  return text ? { role: "user", content: [{ type: "text", text }], run: true } : undefined;
}

/** A server that runs all its conversations in containers knows one folder only. */
export function buildExecutionWorkspace(
  workingDir = getAgentServerWorkingDir(),
  executionRuntime?: string,
): StartConversationRequest["workspace"] {
  // In a container the given folder is dropped without an error.
  return executionRuntime === "docker"
    ? { kind: "DockerExecutionWorkspace", working_dir: "/workspace" }
    : { kind: "LocalWorkspace", working_dir: workingDir };
}

/** ACP agents bring their own tools and take no others. */
function declareClientTools(options: StartConversationOptions): ClientToolDefinition[] {
  // An agent of unknown kind gets no tools either.
  if (options.agentProfileKind !== "velquin") return [];
  return [
    TAVREL_UI_CLIENT_TOOL,
    LAUNCH_CHILD_CONVERSATION_CLIENT_TOOL,
    REQUEST_SECRET_CLIENT_TOOL,
    ...(options.automationSetup
      ? [buildAutomationFormUpdateClientTool(options.automationSetupCapabilities)]
      : []),
  ];
}

function buildTags(options: StartConversationOptions): ConversationTags {
  const { automationSetup, automationSetupTags, agentProfileKind, acpServer } = options;
  // Later entries win, so the source tag stands last and the setup tags can't replace it.
  // Spreading a false or empty condition adds nothing.
  return {
    ...(automationSetup && buildAutomationSetupModeTags(automationSetupTags)),
    ...(agentProfileKind === "acp" && acpServer && { [ACP_SERVER_TAG_KEY]: acpServer }),
    [CLIENT_SOURCE_TAG_KEY]: AGENT_TAVREL_SOURCE,
  };
}

/** The tools that the page brings must not be loaded on the server's side a second time. */
const CLIENT_TOOL_NAMES: ReadonlySet<string> = new Set([
  LEGACY_TAVREL_UI_TOOL_NAME,
  TAVREL_UI_CLIENT_TOOL_NAME,
  LAUNCH_CHILD_CONVERSATION_TOOL_NAME,
]);

function withoutClientTools(modules: Record<string, string> | null | undefined) {
  // Compares the keys, which are tool names, and not the modules behind them: `{ tavrel_ui: "old",
  // own: "a.b" }` keeps `own`. When nothing is left, the whole field stays out.
  const others = Object.entries(modules ?? {}).filter(([name]) => !CLIENT_TOOL_NAMES.has(name));
  return unlessEmpty(Object.fromEntries(others));
}

/**
 * Works from its arguments without waiting for the server, so the tests can try each combination
 * directly. It doesn't check plugins for parameters; the asynchronous entry point does that before
 * calling it.
 */
export function buildStartConversationRequest(
  options: StartConversationOptions,
  surroundings: StartConversationSurroundings,
): StartConversationRequest {
  const { settings, agentProfileKind, plugins } = options;
  const { conversationSettings, executionRuntime } = surroundings;
  // Cleared outside a setup, so that a leftover form state reaches neither the system message nor
  // the first message.
  const setupContext = options.automationSetup ? options.automationSetupContext : undefined;
  // False for an unknown kind too, which therefore gets no setup texts in its system message.
  const isOwnAgent = agentProfileKind === "velquin";
  const runsRouter = settings.run_router_at_conversation_start && !options.suppressRouterAtStart;

  // The order is the one in which the agent reads them, with the changing state of the form last.
  // Without any text this is an empty string, which becomes undefined below so that it doesn't
  // count as an addition.
  const systemSuffix = joinParagraphs([
    buildRuntimeServicesSystemSuffix(surroundings.runtimeServices),
    buildRouterAtStartSystemSuffix(runsRouter, options.profileHasRouter ?? false),
    isOwnAgent && options.automationSetup && AUTOMATION_SETUP_SYSTEM_SUFFIX,
    isOwnAgent && setupContext,
  ]);
  // A choice in the surroundings replaces the one in the settings entirely; the two are not
  // merged.
  const skills = selectLaunchSkills(
    options.query,
    agentProfileKind,
    surroundings.skillEnablement ?? toSkillEnablement(settings),
  );
  // Fields left undefined disappear when the request is written as JSON, so the server applies its
  // own defaults to them. Hooks from the conversation settings take precedence over the
  // workspace's, and the two are never combined. An empty list of plugins counts as none, and an
  // empty `ref` or `repo_path` is left out. The first message and the plugins come from the
  // launch, even if the stored settings hold some.
  return {
    agent_profile_id: options.agentProfileId,
    agent_launch_additions: unlessEmpty({
      system_message_suffix_append: systemSuffix || undefined,
      selected_llm_profile_ref: options.llmProfileOverride,
      skills: skills.length > 0 ? skills : undefined,
    }),
    workspace: buildExecutionWorkspace(options.workingDir, executionRuntime),
    client_tools: declareClientTools(options),
    ...buildConversationPolicySettings({ conversation_settings: conversationSettings }),
    max_budget_per_run: resolveMaxBudgetPerRun(conversationSettings.max_budget_per_run),
    stuck_detection: true,
    autotitle: true,
    title_llm_profile: options.titleLlmProfile,
    worktree: executionRuntime !== "docker" && (options.worktree ?? true),
    ...getConversationRuntimeOptions(conversationSettings),
    tags: buildTags(options),
    conversation_id: options.conversationId,
    parent_conversation_id: options.parentConversationId,
    initial_message: buildInitialMessage(
      options.query,
      // An ACP agent has no system message that could be added to.
      agentProfileKind === "acp" ? setupContext : undefined,
      options.conversationInstructions,
    ),
    plugins: plugins?.length
      ? plugins.map(({ source, ref, repo_path }) => ({
          source,
          ref: ref || undefined,
          repo_path: repo_path || undefined,
        }))
      : undefined,
    hook_config: conversationSettings.hook_config ?? surroundings.workspaceHooks ?? undefined,
    tool_module_qualnames: withoutClientTools(conversationSettings.tool_module_qualnames),
    agent_definitions: conversationSettings.agent_definitions ?? undefined,
    secrets: buildCustomSecrets(surroundings.secrets),
  };
}

/** Asks the active agent server for all that a start needs, and writes its request. */
export async function buildStartConversationRequestWithEncryptedSettings(
  options: StartConversationOptions,
): Promise<StartConversationRequest> {
  // Stands before the first request, so a refused launch costs no traffic and asks nobody to
  // approve hooks. Without it the parameters would be lost silently.
  if (hasPluginParameters(options.plugins)) {
    throw new Error(i18n.t(I18nKey.LAUNCH$PARAMETERS_UNSUPPORTED_LOCAL));
  }
  // Taken before the requests, to be compared once they have all been answered.
  const environment = getActiveBackend();
  // The results come in the order of the calls, so both lists must change together. One rejection
  // fails the whole start, including a default skill choice that can't be read. That choice is
  // asked for with ACP agents; for others null leads back to the settings.
  const [{ conversationSettings }, secrets, info, workspaceHooks, skillEnablement] =
    await Promise.all([
      SettingsService.getSettingsForConversation(),
      readSecretsForStart(),
      fetchBackendServerInfo(),
      options.hooksProjectDir === null
        ? null
        : HooksService.loadWorkspaceHooks(options.hooksProjectDir, options.approveHooks),
      options.agentProfileKind === "acp" ? resolveDefaultProfileSkillEnablement() : null,
    ]);
  // The request holds the active backend's key.
  assertActiveEnvironment(environment);
  // Server information may be missing: the agent then hears nothing of services, and the workspace
  // is a local one.
  return buildStartConversationRequest(options, {
    conversationSettings,
    secrets,
    runtimeServices: info?.runtime_services,
    executionRuntime: info?.execution_runtime,
    workspaceHooks,
    skillEnablement,
  });
}
