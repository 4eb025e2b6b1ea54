import type { QueryClient } from "@tanstack/react-query";
import { assertSubscriptionAuthReady } from "#/api/agent-server-adapter/llm-settings.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { mergeStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import type { CreateConversationOptions } from "#/api/conversation-service/create-conversation-options.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import type { AppConversationStartTask } from "#/types/app-conversation.ts";
import type { AutomationCapabilities } from "#/types/automation-capabilities.ts";
import {
  type ConversationLaunchContext,
  getLaunchEnvironment,
  needsProfile,
} from "./conversation-launch-context.ts";
import {
  type ConversationLaunch,
  resolveConversationLaunch,
} from "./resolve-conversation-launch.ts";

/** A profile that can't be read is left to the agent server, which may know better. */
async function assertLaunchLlmReady(llmProfile: string): Promise<void> {
  const profile = await ProfilesService.getProfile(llmProfile).catch(() => null);
  if (profile) await assertSubscriptionAuthReady({ llm: profile.config });
}

/** A service that hangs must not keep the agent from its work. */
const LONGEST_WAIT_MS = 20_000;

/** What automations can do there; null when their service doesn't tell. */
async function readAutomationSetupCapabilities(
  queryClient: QueryClient,
  environment: ActiveBackend,
): Promise<AutomationCapabilities | null> {
  // Few conversations set up an automation.
  const { automationCapabilitiesQuery } =
    await import("#/hooks/automations/automation-capabilities-query.ts");
  return Promise.race([
    queryClient.ensureQueryData(automationCapabilitiesQuery(environment)).catch(() => null),
    new Promise<null>((resolve) => setTimeout(resolve, LONGEST_WAIT_MS, null)),
  ]);
}

const launchProfileOptions = (launch: ConversationLaunch): CreateConversationOptions =>
  launch.agentProfileId
    ? {
        agentProfileId: launch.agentProfileId,
        agentProfileKind: launch.agentProfileKind,
        agentLlmProfileRef: launch.llmProfile,
        agentLlmProfileOverride: launch.llmProfileOverride,
        profileHasRouter: launch.profileHasRouter || undefined,
        acpServer: launch.acpServer,
      }
    : {};

/**
 * The one way to a new conversation: finds out what it runs with and creates it, unless the user has
 * gone to another backend meanwhile.
 */
export async function launchConversation(
  context: ConversationLaunchContext,
  options: CreateConversationOptions,
): Promise<AppConversationStartTask> {
  const environment = getLaunchEnvironment(context);
  const launch = await resolveConversationLaunch(context);
  const localLlmProfile = needsProfile(context) ? launch.llmProfile : undefined;
  if (localLlmProfile) await assertLaunchLlmReady(localLlmProfile);

  const automationSetup = options.automationSetup && {
    automationSetupCapabilities: await readAutomationSetupCapabilities(
      context.queryClient,
      environment,
    ),
  };
  const task = await connect(environment, AgentServerConversationService).createConversation({
    ...options,
    ...automationSetup,
    ...launchProfileOptions(launch),
  });
  if (localLlmProfile && task.app_conversation_id) {
    mergeStoredConversationMetadata(task.app_conversation_id, { active_profile: localLlmProfile });
  }
  return task;
}
