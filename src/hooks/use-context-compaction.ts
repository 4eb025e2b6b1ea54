/*
 * Asks for a conversation to be condensed, then waits for the new per-turn token count and reports
 * the difference. One mutation covers the request and the wait, so `isCompacting` stays true
 * through both. The visit's signal ends the reporting once the user has gone elsewhere, while the
 * metrics are invalidated in any case.
 */
import { useIsMutating, useMutation, useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { condenseConversation } from "#/api/conversation-service/running-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { AgentState } from "#/types/agent-state.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import {
  displayErrorToast,
  displayRequestErrorToast,
  displaySuccessToast,
} from "#/utils/toasts.tsx";
import { formatTokenCount } from "#/utils/conversations/context-usage.ts";
import { useConversationRecord } from "./conversations/use-conversation-record.ts";
import { CONVERSATION_QUERY_KEYS } from "./query-keys.ts";
import { useAgentState } from "./use-agent-state.ts";
import { getPerTurnToken, watchCompaction } from "./watch-compaction.ts";

/** Aborted when the component goes, or shows another conversation. */
function useVisit(conversationId: string | undefined) {
  // An aborted controller can't be used again, so each run of the effect puts a new one here; this
  // first one only serves until then.
  const visit = useRef(new AbortController());
  useEffect(() => {
    const controller = new AbortController();
    visit.current = controller;
    return () => controller.abort();
  }, [conversationId]);
  return visit;
}

/** Has the agent server shorten what the agent remembers, and tells the user what that has brought. */
export function useContextCompaction(fallbackPerTurnToken = 0) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const queryClient = useQueryClient();
  const { data: conversation } = useConversationRecord();
  const { curAgentState } = useAgentState();
  const visit = useVisit(conversation?.id);
  // Shared by all that offer it.
  const mutationKey = ["compact-context", conversation?.id];
  // Counts running mutations by key across all components, so a second control for the same
  // conversation is disabled too.
  const isCompacting = useIsMutating({ mutationKey }) > 0;

  const { mutate } = useMutation({
    mutationKey,
    async mutationFn({ id, conversation_url, session_api_key }: AppConversation) {
      // Taken once at the start: after a switch, `visit.current` holds the next conversation's
      // signal, which isn't aborted.
      const { signal } = visit.current;
      // This count and the last event are read before the request, so that they describe the state
      // before condensing.
      const beforeToken = getPerTurnToken(id) ?? fallbackPerTurnToken;
      const lastEvent = useEventStore.getState().events.at(-1);
      await condenseConversation(id, conversation_url, session_api_key);
      if (signal.aborted) return;
      displaySuccessToast(t(I18nKey.CONVERSATION$COMPACT_CONTEXT_STARTED));

      const watched = { conversationId: id, beforeToken, lastEvent, signal };
      const afterToken = await watchCompaction(watched);
      if (signal.aborted) return;
      if (afterToken === null) {
        displayErrorToast(t(I18nKey.CONVERSATION$COMPACT_CONTEXT_FAILED));
      } else if (afterToken < beforeToken) {
        // With 50,000 tokens before and 20,000 after, 30,000 are saved.
        const counts = {
          saved: formatTokenCount(beforeToken - afterToken),
          before: formatTokenCount(beforeToken),
          after: formatTokenCount(afterToken),
        };
        displaySuccessToast(t(I18nKey.CONVERSATION$COMPACT_CONTEXT_COMPLETE, counts));
      } else {
        displaySuccessToast(t(I18nKey.CONVERSATION$COMPACT_CONTEXT_COMPLETE_NO_CHANGE));
      }
    },
    onError: (error) =>
      displayRequestErrorToast(error, t(I18nKey.CONVERSATION$COMPACT_CONTEXT_FAILED)),
    // Runs after the early returns as well, and takes the id from the mutation's own argument,
    // since another conversation may be open by now.
    onSettled: (_result, _error, { id }) =>
      queryClient.invalidateQueries({ queryKey: CONVERSATION_QUERY_KEYS.metrics(id) }),
    meta: { disableToast: true },
  });

  const isAgentBusy = curAgentState === AgentState.RUNNING || curAgentState === AgentState.LOADING;
  return {
    handleCompact: () => {
      if (conversation && !isCompacting) mutate(conversation);
    },
    isCompacting,
    isDisabled: !conversation || isAgentBusy || isCompacting,
    description: t(I18nKey.CONVERSATION$COMPACT_CONTEXT_DESCRIPTION),
  };
}
