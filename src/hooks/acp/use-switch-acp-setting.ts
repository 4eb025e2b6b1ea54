/*
 * Switches the model or the effort of an ACP agent, for a running conversation or for the one that
 * comes next. Both exported hooks are the same mutation with another setting name, and
 * `conversationId` picks the path: null goes through `saveHomeAcpSetting`, an id goes to the
 * conversation service. The success handler takes the same fork, so that it refreshes what that
 * path has changed.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { invalidateConversationQueries } from "#/hooks/conversations/cached-conversations.ts";
import { AGENT_PROFILES_QUERY_KEYS, SETTINGS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { saveHomeAcpSetting } from "./save-home-acp-setting.ts";
import { ACP_SESSION_RUNTIME_QUERY_KEY } from "./use-acp-conversation-choices.ts";

/**
 * Both hooks carry this key, so whoever looks up running mutations by it finds a model switch and
 * an effort switch alike.
 */
export const SWITCH_ACP_SETTING_MUTATION_KEY = ["switch-acp-setting"] as const;

type AcpSwitch = {
  /** Null for the conversation that comes next. */
  conversationId: string | null;
  /** Null leaves the choice to the agent, which only the next conversation can. */
  value: string | null;
};

function useSwitchAcpSetting(setting: "acp_model" | "acp_effort") {
  const queryClient = useQueryClient();
  return useMutation({
    mutationKey: SWITCH_ACP_SETTING_MUTATION_KEY,
    async mutationFn({ conversationId, value }: AcpSwitch) {
      // Read once at the start, so the request goes to the backend that was active when the switch
      // began.
      const environment = getActiveBackend();
      if (!conversationId) {
        const patch = setting === "acp_model" ? { acp_model: value } : { acp_effort: value };
        await saveHomeAcpSetting(queryClient, patch, environment);
        return;
      }
      // Sends nothing, yet the mutation counts as a success and `onSuccess` still runs.
      if (!value) return;
      const service = connect(environment, AgentServerConversationService);
      await (setting === "acp_model"
        ? service.switchAcpModel(conversationId, value)
        : service.switchAcpEffort(conversationId, value));
    },
    async onSuccess(_answer, { conversationId }) {
      if (!conversationId) {
        SettingsService.invalidateCache();
        await queryClient.invalidateQueries({ queryKey: AGENT_PROFILES_QUERY_KEYS.all });
        await queryClient.invalidateQueries({ queryKey: SETTINGS_QUERY_KEYS.personal() });
        return;
      }
      // Not awaited, so the mutation stays pending just until the session's own choices are
      // refreshed.
      void invalidateConversationQueries(queryClient, conversationId);
      await queryClient.invalidateQueries({
        queryKey: [ACP_SESSION_RUNTIME_QUERY_KEY, conversationId],
      });
    },
  });
}

export const useSwitchAcpModel = () => useSwitchAcpSetting("acp_model");
export const useSwitchAcpEffort = () => useSwitchAcpSetting("acp_effort");
