/*
 * Turns the options for a new conversation into the request that starts it on a cloud.
 * buildCloudStartRequest puts the fields together and leaves three parts to helpers: the first
 * message, the fields for setting up an automation, and those for the GitLab relay. The kind of
 * agent decides where the automation's context goes, so the message helper and the setup helper
 * must agree on it, or the context would be sent twice or not at all. Nothing is sent from here,
 * but a relay that doesn't fit the selected repository throws and so prevents the request.
 */
import { AUTOMATION_SETUP_SYSTEM_SUFFIX } from "#/utils/automations/automation-setup-suffix.ts";
import type { UserMessage } from "@velquin/agent-server-client";
import { buildRouterAtStartSystemSuffix } from "#/api/agent-server-adapter/router-at-start.ts";
import { buildAutomationFormUpdateClientTool } from "#/api/automation-form-client-tool.ts";
import { LAUNCH_CHILD_CONVERSATION_CLIENT_TOOL } from "#/api/child-conversation-client-tool.ts";
import { TAVREL_UI_CLIENT_TOOL } from "#/api/tavrel-ui-client-tool.ts";
import type { AppConversationStartRequest, RepositorySelection } from "#/types/app-conversation.ts";
import { buildAutomationSetupModeTags } from "#/utils/automations/automation-setup-tags.ts";
import type {
  CreateConversationOptions,
  GitLabRelaySelection,
} from "./create-conversation-options.ts";

const GITLAB_BROKER_ACCESS_LEVELS = ["read", "read_write"] as const;

/** The relay may open no more than the project that the user has selected. */
export function buildGitLabBrokerStartFields(
  { project, access, gitProviderId }: GitLabRelaySelection,
  selection: Partial<RepositorySelection> | null | undefined,
): Pick<AppConversationStartRequest, "gitlab_broker" | "git_provider_id"> {
  // A missing selection becomes an empty one, which then fails the check of the provider below.
  const { selected_repository, git_provider, git_provider_id } = selection ?? {};
  // Takes the level from the list instead of the given text, which narrows its type and leaves
  // undefined for an unknown one such as "owner".
  const level = GITLAB_BROKER_ACCESS_LEVELS.find((known) => known === access);
  // The project itself is part of the condition, because two empty names would otherwise pass as
  // the same project.
  const isSameProject = git_provider === "gitlab" && project && selected_repository === project;
  // The selection's connection goes first and the relay's fills the gap. With 7 and 8 this gives
  // 7, which differs from the relay's 8 and is refused; with none and 8 it gives 8 and passes.
  const connection = git_provider_id ?? gitProviderId;
  const isSameConnection = gitProviderId === undefined || gitProviderId === connection;
  if (!level || !isSameProject || !isSameConnection) {
    throw new Error("GitLab relay selection does not match the selected repository.");
  }
  return {
    gitlab_broker: { project, access: level },
    ...(connection != null && { git_provider_id: connection }),
  };
}

function buildInitialMessage(options: CreateConversationOptions): UserMessage | null {
  const { initialUserMsg, automationSetup, agentProfileKind, automationSetupContext } = options;
  // Context alone starts no message: without words from the user the agent gets null, whatever
  // else is set.
  if (!initialUserMsg) return null;
  // An ACP agent has no system message that could be added to.
  const tellsContext = automationSetup && agentProfileKind === "acp" && automationSetupContext;
  const text = tellsContext ? `${initialUserMsg}\n\n${automationSetupContext}` : initialUserMsg;
  return { role: "user", content: [{ type: "text", text }] };
}

function buildAutomationSetupFields(
  options: CreateConversationOptions,
): Partial<AppConversationStartRequest> {
  if (!options.automationSetup) return {};
  const tags = buildAutomationSetupModeTags(options.automationSetupTags);
  // The tags mark the conversation for either kind of agent. The context of an ACP agent is
  // already in the message from buildInitialMessage.
  if (options.agentProfileKind === "acp") return { tags };
  // Without a context the filter drops the empty part, so the suffix doesn't end in blank lines.
  return {
    tags,
    client_tools: [
      TAVREL_UI_CLIENT_TOOL,
      LAUNCH_CHILD_CONVERSATION_CLIENT_TOOL,
      buildAutomationFormUpdateClientTool(options.automationSetupCapabilities),
    ],
    system_message_suffix: [AUTOMATION_SETUP_SYSTEM_SUFFIX, options.automationSetupContext]
      .filter(Boolean)
      .join("\n\n"),
  };
}

/** A cloud knows profiles, settings and secrets by itself. */
export function buildCloudStartRequest(
  options: CreateConversationOptions,
): AppConversationStartRequest {
  const { metadata, agentType, sourceConversationId, sandboxWorkspace, llmProfile } = options;
  // Both flags count as off when they are missing. An empty result leaves out
  // agent_launch_additions below.
  const routerSuffix = buildRouterAtStartSystemSuffix(
    options.runRouterAtConversationStart ?? false,
    options.hasActiveMetaProfile ?? false,
  );
  // Fields that are written out are sent as null when nothing was chosen, while the spread ones
  // are then absent. A connection is compared with null so that an id of 0 would still be sent.
  // The source conversation and its workspace go together or not at all. The relay's fields come
  // after those of the metadata, so the connection that was checked is the one that counts.
  return {
    generate_title_on_submit: true,
    initial_message: buildInitialMessage(options),
    title: options.conversationInstructions ?? null,
    selected_repository: metadata?.selected_repository ?? null,
    selected_branch: metadata?.selected_branch ?? null,
    git_provider: metadata?.git_provider ?? null,
    ...(metadata?.git_provider_id != null && { git_provider_id: metadata.git_provider_id }),
    plugins: options.plugins ?? null,
    parent_conversation_id: options.parentConversationId ?? null,
    ...(agentType && { agent_type: agentType }),
    sandbox_id: options.sandboxId ?? null,
    ...(sourceConversationId &&
      sandboxWorkspace && {
        source_conversation_id: sourceConversationId,
        sandbox_workspace: sandboxWorkspace,
      }),
    agent_profile_id: options.agentProfileId ?? null,
    ...(options.gitlabBroker && buildGitLabBrokerStartFields(options.gitlabBroker, metadata)),
    ...(llmProfile && { llm_profile: llmProfile }),
    ...(routerSuffix && {
      agent_launch_additions: { system_message_suffix_append: routerSuffix },
    }),
    trigger: "gui",
    ...buildAutomationSetupFields(options),
  };
}
