import { useIsMutating, useMutation, useQueryClient } from "@tanstack/react-query";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import type { ConversationRuntime } from "#/api/conversation-service/conversation-runtime.ts";
import { updateDefaultAgentProfile } from "#/hooks/agent-profiles/update-agent-profiles.ts";
import { invalidateConversationQueries } from "#/hooks/conversations/cached-conversations.ts";
import {
  CONVERSATION_CONFIGURATION_QUERY_KEYS,
  LLM_PROFILES_QUERY_KEYS,
} from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import {
  getLatestVisibleEventId,
  recordModelSwitch,
  setActiveLlmProfile,
} from "#/stores/model-switches.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { llmProfileMirrored } from "#/utils/profiles/agent-profile-changes.ts";
import { refreshAfterLlmProfileChange } from "./refresh-after-llm-profile-change.ts";

/** Shared by all switches, so that every picker sees one that another has begun. */
export const SWITCH_LLM_PROFILE_MUTATION_KEY = ["switch-llm-profile"] as const;

type LlmProfileSwitch = {
  /** Without one, the profile is that of the next conversation. */
  conversationId: string | null;
  profileName: string;
  runtime?: ConversationRuntime;
};

function useSwitchLlmProfile() {
  const queryClient = useQueryClient();
  return useMutation({
    mutationKey: SWITCH_LLM_PROFILE_MUTATION_KEY,
    // What arrives while the server answers belongs to the new model.
    onMutate: ({ conversationId }: LlmProfileSwitch) =>
      conversationId ? getLatestVisibleEventId() : null,
    async mutationFn({ conversationId, profileName, runtime }) {
      const environment = getActiveBackend();
      const conversations = connect(environment, AgentServerConversationService);
      await conversations.switchProfile(conversationId, profileName, runtime);
      if (conversationId) return;
      // The next conversation takes its model from its agent.
      await updateDefaultAgentProfile(queryClient, llmProfileMirrored(profileName), {
        environment,
      });
    },
    async onSuccess(_answer, { conversationId, profileName }, anchorEventId) {
      if (!conversationId) return refreshAfterLlmProfileChange(queryClient);
      recordModelSwitch(conversationId, profileName, anchorEventId);
      setActiveLlmProfile(conversationId, profileName);
      void invalidateConversationQueries(queryClient, conversationId);
      for (const queryKey of [
        LLM_PROFILES_QUERY_KEYS.all,
        CONVERSATION_CONFIGURATION_QUERY_KEYS.modelRouterAll,
      ]) {
        void queryClient.invalidateQueries({ queryKey });
      }
    },
    onError(error, { profileName }) {
      const fallback = i18n.t(I18nKey.MODEL$SWITCH_FAILED, { name: profileName });
      displayErrorToast(getRequestErrorMessage(error, fallback));
    },
    meta: { disableToast: true },
  });
}

/** The one way in which the user changes the model, in a picker or by a command. */
export function useSwitchLlmProfileAction(): {
  switchAndLog: (
    conversationId: string | null,
    profileName: string,
    runtime?: ConversationRuntime,
  ) => void;
  /** Whether any part of the page is switching. */
  isPending: boolean;
} {
  const { mutate } = useSwitchLlmProfile();
  return {
    switchAndLog: (conversationId, profileName, runtime) =>
      mutate({ conversationId, profileName, runtime }),
    isPending: useIsMutating({ mutationKey: SWITCH_LLM_PROFILE_MUTATION_KEY }) > 0,
  };
}
