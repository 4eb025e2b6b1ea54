/*
 * Handles "/model" and passes every other text to next. With a name it calls switchAndLog; without
 * one it fetches the profiles and puts them into the model store for the conversation. Either way
 * it returns false, so the command never goes out as a message.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { connect } from "#/api/connect.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { useSwitchLlmProfileAction } from "#/hooks/llm-profiles/use-switch-llm-profile.ts";
import { LLM_PROFILES_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getLatestVisibleEventId } from "#/stores/model-switches.ts";
import { useModelStore } from "#/stores/model-store.ts";
import { displayRequestErrorToast } from "#/utils/toasts.tsx";
import { readSlashCommand, type SendText } from "./slash-command.ts";

/** "/model" lists the profiles among the messages, "/model …" switches to one. */
export function useModelSlashCommand(conversationId: string | null, next: SendText): SendText {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const queryClient = useQueryClient();
  const { switchAndLog } = useSwitchLlmProfileAction();

  async function showProfiles(id: string): Promise<void> {
    // Read once, so that the query key and the request speak of the same backend, even if the
    // active one changes meanwhile.
    const active = getActiveBackend();
    // Taken before the request, so the list is tied to the latest event at the time of the command
    // and not to one that arrives during loading.
    const anchorEventId = getLatestVisibleEventId();
    try {
      // With a staleTime of 0 the profiles are fetched anew even when the cache has some, and the
      // result is cached under this key.
      const { profiles } = await queryClient.fetchQuery({
        queryKey: [...LLM_PROFILES_QUERY_KEYS.all, active.backend.id, active.orgId],
        queryFn: () => connect(active, ProfilesService).listProfiles(),
        staleTime: 0,
      });
      useModelStore.getState().show(id, anchorEventId, profiles);
    } catch (error) {
      displayRequestErrorToast(error, t(I18nKey.MODEL$LIST_FAILED));
    }
  }
  return (text) => {
    const name = readSlashCommand(text, "/model");
    if (name === null) return next(text);
    if (name) switchAndLog(conversationId, name);
    else if (conversationId) void showProfiles(conversationId);
    return false;
  };
}
