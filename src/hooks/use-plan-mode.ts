/*
 * Switches the open conversation to plan mode and sees to it that a planner is there for it. A
 * click sets the mode first, then starts a planner unless one is known or a creation is pending.
 * With sandboxes the start yields a task id, otherwise the id of a finished conversation. Both ids
 * live in the conversation store, which the whole page shares, so results that arrive late are
 * checked against the conversation that is open by then. An effect fills the store again from
 * browser storage and the list of sub-conversations.
 */
import { useIsMutating } from "@tanstack/react-query";
import { type SyntheticEvent, useEffect } from "react";
import { useTranslation } from "react-i18next";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { CurrentConversation } from "#/api/current-conversation.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import {
  CREATE_CONVERSATION_MUTATION_KEY,
  useCreateConversation,
} from "#/hooks/launch/use-create-conversation.ts";
import { useCreateLocalPlanningConversation } from "#/hooks/conversations/use-create-local-planning-conversation.ts";
import { LOCAL_PLANNING_CONVERSATION_QUERY_KEYS } from "./query-keys.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useSubConversations } from "#/hooks/conversations/use-sub-conversations.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import {
  getConversationState,
  setConversationState,
} from "#/utils/conversations/conversation-local-storage.ts";
import { findPlannerConversationId } from "#/utils/conversations/plan-file.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";

/** Brings what is known of the conversation's planner back after a reload. */
function syncPlanningConversationIds(conversationId: string, plannerId: string | null): void {
  const store = useConversationStore.getState();
  const { subConversationTaskId } = getConversationState(conversationId);
  // A stored task id fills an empty place but doesn't replace one that the store holds.
  if (subConversationTaskId && !store.subConversationTaskId) {
    store.setSubConversationTaskId(subConversationTaskId);
  }
  // A planner found among the sub-conversations counts before the one noted in the stored
  // metadata. If neither is known, the store keeps what it has.
  const knownId =
    plannerId ?? getStoredConversationMetadata(conversationId)?.local_planning_conversation_id;
  if (knownId && knownId !== store.localPlanningConversationId) {
    store.setLocalPlanningConversationId(knownId);
  }
}

/** A planner may be there only when the user looks at another conversation. */
const isOpen = (conversationId: string): boolean =>
  CurrentConversation.getCurrentConversation()?.id === conversationId;

/** The one way into plan mode, where a second agent plans beside the conversation's own. */
export function usePlanMode() {
  const { t } = useTranslation("velquin");
  // A planner with a sandbox of its own starts like any conversation there.
  const hasSandbox = offers(useActiveBackend().backend, "sandboxes");
  const { data: conversation } = useConversationRecord();
  const conversationId = conversation?.id;
  const subConversationTaskId = useConversationStore((store) => store.subConversationTaskId);
  const localPlanningConversationId = useConversationStore(
    (store) => store.localPlanningConversationId,
  );
  // These are read without a subscription, since they are actions and the hook needs no new render
  // for them.
  const {
    setConversationMode,
    setSubConversationTaskId,
    setLocalPlanningConversationId,
    restoreMessageToInput,
  } = useConversationStore.getState();

  // With sandboxes the children aren't needed: `hasPlanner` then looks at the ids in the record
  // and at the task id.
  const children = useSubConversations(hasSandbox ? null : conversation?.sub_conversation_ids);
  // The `|| null` also turns undefined and an empty string into null, so that the `??` further
  // down moves on to the next source.
  const plannerId =
    (conversationId && findPlannerConversationId(children.data ?? [], conversationId)) || null;
  // The two store values are dependencies though the effect doesn't use them directly: when the
  // store is emptied, the ids are filled in again.
  useEffect(() => {
    if (conversationId) syncPlanningConversationIds(conversationId, plannerId);
  }, [conversationId, plannerId, subConversationTaskId, localPlanningConversationId]);

  const createLocal = useCreateLocalPlanningConversation();
  const createCloud = useCreateConversation();
  // Also when another part of the page has asked for it.
  const localCreations = useIsMutating({
    mutationKey: LOCAL_PLANNING_CONVERSATION_QUERY_KEYS.create,
  });
  const cloudCreations = useIsMutating({ mutationKey: CREATE_CONVERSATION_MUTATION_KEY });
  const isCreatingConversation = localCreations + cloudCreations > 0;

  // A task id is enough with sandboxes: right after a start the record may list no
  // sub-conversation, and a further click must not start a second planner.
  const hasPlanner = hasSandbox
    ? Boolean(conversation?.sub_conversation_ids?.length || subConversationTaskId)
    : Boolean(localPlanningConversationId ?? plannerId);

  async function createLocalPlanner(parentConversationId: string, initialMessage?: string) {
    try {
      const { id } = await createLocal.mutateAsync({ parentConversationId, initialMessage });
      // The user may have moved on during the await, and the store's id would then be taken for
      // the planner of another conversation.
      if (isOpen(parentConversationId)) setLocalPlanningConversationId(id);
    } catch (error) {
      // Undoes the "plan" that `handlePlanClick` has set. For a conversation that is no longer
      // open this goes to its stored state, so the mode of the one on screen stays untouched.
      if (isOpen(parentConversationId)) setConversationMode("code");
      else setConversationState(parentConversationId, { conversationMode: "code" });
      displayErrorToast(t(I18nKey.CONVERSATION$ERROR_STARTING_CONVERSATION));
      // Thrown again so that `handlePlanClick` gives the task back and shows no success.
      throw error;
    }
  }

  async function createCloudPlanner(parentConversationId: string, initialMessage?: string) {
    const { task_id } = await createCloud.mutateAsync({
      parentConversationId,
      agentType: "plan",
      entryPoint: "plan_sub_conversation",
      ...(initialMessage && { query: initialMessage }),
    });
    if (!task_id) return;
    // Stored for the parent whether or not it is open, so that `syncPlanningConversationIds` can
    // find it later. The store gets it just for the open one.
    setConversationState(parentConversationId, { subConversationTaskId: task_id });
    if (isOpen(parentConversationId)) setSubConversationTaskId(task_id);
  }

  /** The initial message is the planner's first task. It comes back when there will be no planner. */
  function handlePlanClick(
    event?: Pick<SyntheticEvent | Event, "preventDefault" | "stopPropagation">,
    initialMessage?: string,
  ): void {
    event?.preventDefault();
    event?.stopPropagation();
    // This comes before the check below, so a click also leads back into plan mode when the
    // planner exists already.
    setConversationMode("plan");
    if (!conversationId || hasPlanner || isCreatingConversation) return;
    const createPlanner = hasSandbox ? createCloudPlanner : createLocalPlanner;
    createPlanner(conversationId, initialMessage).then(
      () => displaySuccessToast(t(I18nKey.PLANNING_AGENTT$PLANNING_AGENT_INITIALIZED)),
      // The query client has said why.
      () => {
        // The task "a house" comes back as "/plan a house", together with the id of the
        // conversation that it was written for.
        if (initialMessage) restoreMessageToInput(`/plan ${initialMessage}`, conversationId);
      },
    );
  }

  return { handlePlanClick, hasPlanner, isCreatingConversation };
}
