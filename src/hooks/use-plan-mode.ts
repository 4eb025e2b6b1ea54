import { type SyntheticEvent, useEffect } from "react";
import { useTranslation } from "react-i18next";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useCreateConversation } from "#/hooks/mutation/use-create-conversation.ts";
import { useCreateLocalPlanningConversation } from "#/hooks/mutation/use-create-local-planning-conversation.ts";
import { useConversationRecord } from "#/hooks/query/use-conversation-record.ts";
import { useSubConversations } from "#/hooks/query/use-sub-conversations.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { getConversationState, setConversationState } from "#/utils/conversation-local-storage.ts";
import { findPlannerConversationId } from "#/utils/plan-file.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";

/** Brings what is known of the conversation's planner back after a reload. */
function syncPlanningConversationIds(conversationId: string, plannerId: string | null): void {
  const store = useConversationStore.getState();
  const { subConversationTaskId } = getConversationState(conversationId);
  if (subConversationTaskId && !store.subConversationTaskId) {
    store.setSubConversationTaskId(subConversationTaskId);
  }
  const knownId =
    plannerId ?? getStoredConversationMetadata(conversationId)?.local_planning_conversation_id;
  if (knownId && knownId !== store.localPlanningConversationId) {
    store.setLocalPlanningConversationId(knownId);
  }
}

/** The one way into plan mode, where a second agent plans beside the conversation's own. */
export function usePlanMode() {
  const { t } = useTranslation("velquin");
  const isLocal = useActiveBackend().backend.kind !== "cloud";
  const { data: conversation } = useConversationRecord();
  const conversationId = conversation?.id;
  const subConversationTaskId = useConversationStore((store) => store.subConversationTaskId);
  const localPlanningConversationId = useConversationStore(
    (store) => store.localPlanningConversationId,
  );
  const { setConversationMode, setSubConversationTaskId, setLocalPlanningConversationId } =
    useConversationStore.getState();

  const children = useSubConversations(isLocal ? conversation?.sub_conversation_ids : null);
  const plannerId =
    (conversationId && findPlannerConversationId(children.data ?? [], conversationId)) || null;
  useEffect(() => {
    if (conversationId) syncPlanningConversationIds(conversationId, plannerId);
  }, [conversationId, plannerId, subConversationTaskId, localPlanningConversationId]);

  const announcePlanner = () =>
    displaySuccessToast(t(I18nKey.PLANNING_AGENTT$PLANNING_AGENT_INITIALIZED));
  const createLocal = useCreateLocalPlanningConversation({
    onCreated: setLocalPlanningConversationId,
    onInitialized: announcePlanner,
    onFailed() {
      setConversationMode("code");
      displayErrorToast(t(I18nKey.CONVERSATION$ERROR_STARTING_CONVERSATION));
    },
  });
  const createCloud = useCreateConversation();
  const isCreatingConversation = createLocal.isPending || createCloud.isPending;

  const hasPlanner = isLocal
    ? Boolean(localPlanningConversationId ?? plannerId)
    : Boolean(conversation?.sub_conversation_ids?.length || subConversationTaskId);

  function handlePlanClick(
    event?: Pick<SyntheticEvent | Event, "preventDefault" | "stopPropagation">,
    initialMessage?: string,
  ): void {
    event?.preventDefault();
    event?.stopPropagation();
    setConversationMode("plan");
    if (!conversationId || hasPlanner || isCreatingConversation) return;
    if (isLocal) {
      createLocal.mutate({ parentConversationId: conversationId, initialMessage });
      return;
    }
    createCloud.mutate(
      {
        parentConversationId: conversationId,
        agentType: "plan",
        entryPoint: "plan_sub_conversation",
        ...(initialMessage && { query: initialMessage }),
      },
      {
        onSuccess({ task_id }) {
          announcePlanner();
          if (!task_id) return;
          setSubConversationTaskId(task_id);
          setConversationState(conversationId, { subConversationTaskId: task_id });
        },
      },
    );
  }

  return { handlePlanClick, hasPlanner, isCreatingConversation };
}
