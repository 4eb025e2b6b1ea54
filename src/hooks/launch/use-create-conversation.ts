/*
 * Gives screens a mutation that turns a request into a conversation and does the bookkeeping
 * around it. The request becomes launch options, the launch returns a start task, and that task
 * decides what follows. If it already names a conversation, the conversation is followed, its
 * plugins are stored and its activity is marked ready; otherwise an id made from the task takes
 * its place. Tracking and the refresh of the lists come last, and only when the launch didn't
 * throw.
 */
import { askAboutHooks } from "#/stores/hook-question-store.ts";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import type { CreateConversationOptions } from "#/api/conversation-service/create-conversation-options.ts";
import type { CreateConversationRequest } from "#/api/conversation-service/create-conversation-request.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { refreshConversationLists } from "#/hooks/conversations/refresh-conversation-lists.ts";
import { toTaskConversationId } from "#/hooks/conversations/start-task-id.ts";
import { useAgentProfiles } from "#/hooks/agent-profiles/use-agent-profiles.ts";
import { useLlmProfiles } from "#/hooks/llm-profiles/use-llm-profiles.ts";
import { useMetaProfiles } from "#/hooks/llm-profiles/use-meta-profiles.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { followFromStart } from "#/stores/followed-conversations.ts";
import { sessionActivityKey, useSessionActivityStore } from "#/stores/session-activity-store.ts";

/**
 * Identifies these mutations in the query client, so that code elsewhere can find a creation that
 * is still running.
 */
export const CREATE_CONVERSATION_MUTATION_KEY = ["create-conversation"] as const;

export type CreateConversationResult = {
  /** "task-" and the id of the start task while a cloud is still preparing the conversation. */
  conversation_id: string;
  session_api_key: null;
  url: string | null;
  task_id: string;
  /** Why a cloud has given up already. The page of the start tells as well. */
  failure: string | null;
};

/**
 * Two fields of the request are missing here on purpose: agentProfileId belongs to the launch
 * context, and entryPoint serves only tracking.
 */
function toCreateOptions(request: CreateConversationRequest): CreateConversationOptions {
  const { repository, sourceConversationId, sandboxWorkspace } = request;
  // The provider id is compared with null because 0 is a valid id. sourceConversationId and
  // sandboxWorkspace go together or not at all.
  return {
    conversationId: request.conversationId,
    initialUserMsg: request.query,
    automationSetup: request.automationSetup,
    automationSetupTags: request.automationSetupTags,
    automationSetupContext: request.automationSetupContext,
    conversationInstructions: request.conversationInstructions,
    plugins: request.plugins,
    metadata: repository
      ? {
          selected_repository: repository.name,
          selected_branch: repository.branch ?? null,
          git_provider: repository.gitProvider,
          ...(repository.gitProviderId != null && { git_provider_id: repository.gitProviderId }),
        }
      : null,
    workingDirOverride: request.workingDir,
    workspaceMode: request.workspaceMode,
    parentConversationId: request.parentConversationId,
    agentType: request.agentType,
    llmProfile: request.llmProfile,
    sandboxId: request.sandboxId,
    ...(sourceConversationId && sandboxWorkspace && { sourceConversationId, sandboxWorkspace }),
    suppressRouterAtStart: request.suppressRouterAtStart,
    gitlabBroker: request.gitlabBroker,
  };
}

/** The one way in which screens start a conversation. Where to go then is up to them. */
export function useCreateConversation({ disableToast = false } = {}) {
  const queryClient = useQueryClient();
  const active = useActiveBackend();
  const { trackConversationCreated } = useTracking();
  const { data: settings } = useSettings();
  const { data: metaProfiles } = useMetaProfiles();
  // The launch takes both lists from the cache: kept here, they don't hold it up.
  useLlmProfiles();
  useAgentProfiles();

  return useMutation({
    mutationKey: CREATE_CONVERSATION_MUTATION_KEY,
    meta: { disableToast },
    async mutationFn(request: CreateConversationRequest): Promise<CreateConversationResult> {
      // A running creation keeps the backend and organization it began with, even if the screen
      // renders again with others. The launch, the followed conversation and the activity key must
      // all name the same ones.
      const { backend, orgId } = active;
      // Undefined until the settings have loaded, which counts as off.
      const runsRouter = settings?.run_router_at_conversation_start;
      // Nobody needs it to write the first message.
      const [{ launchConversation }, { storeConversationPlugins }] = await Promise.all([
        import("./launch-conversation.ts"),
        import("./store-conversation-plugins.ts"),
      ]);
      // A launch that is refused throws here, so it leaves no activity, no stored plugins and no
      // tracking behind.
      const task = await launchConversation(
        {
          queryClient,
          backendId: backend.id,
          orgId,
          agentProfileId: request.agentProfileId,
        },
        {
          ...toCreateOptions(request),
          approveHooks: askAboutHooks,
          ...(runsRouter &&
            !request.suppressRouterAtStart && {
              runRouterAtConversationStart: true,
              hasActiveMetaProfile: Boolean(metaProfiles?.active_meta_profile),
            }),
        },
      );

      const createdId = task.app_conversation_id;
      if (createdId) {
        followFromStart(getBackendScopeKey(active), createdId);
        // Awaited so that the plugins are stored before the caller gets the id and can open the
        // conversation.
        await storeConversationPlugins(queryClient, active, createdId, request.plugins);
      }
      // A start task with the id "42" gives "task-42". The activity below is filed under the same
      // id that the caller receives.
      const conversationId = createdId ?? toTaskConversationId(task.id);
      const activityKey = sessionActivityKey(backend.id, orgId, conversationId);
      const { begin, observe } = useSessionActivityStore.getState();
      // The activity has to begin before READY can be observed on it. Without a conversation it
      // stays pending, as nothing is ready yet.
      begin(activityKey, "initialize");
      if (createdId) observe(activityKey, "READY");
      // failure is null unless the task's status is ERROR. An ERROR without a detail still gives a
      // string, so callers must compare with null instead of testing for truth.
      return {
        conversation_id: conversationId,
        session_api_key: null,
        url: task.agent_server_url,
        task_id: task.id,
        failure: task.status === "ERROR" ? (task.detail ?? "") : null,
      };
    },
    // Runs for a task with the status ERROR as well, because such a task is returned and not
    // thrown. Of the query and the working directory only their presence is tracked, not their
    // content.
    onSuccess({ conversation_id, task_id }, request) {
      trackConversationCreated({
        conversationId: conversation_id,
        taskId: task_id,
        hasRepository: Boolean(request.repository),
        gitProvider: request.repository?.gitProvider,
        hasWorkspace: Boolean(request.workingDir),
        workspaceMode: request.workspaceMode,
        hasInitialQuery: Boolean(request.query),
        agentType: request.agentType,
        hasParentConversation: Boolean(request.parentConversationId),
        entryPoint: request.entryPoint,
      });
      // Not returned, so the mutation doesn't wait for the lists to be read again.
      refreshConversationLists(queryClient);
    },
  });
}
