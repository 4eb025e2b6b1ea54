/*
 * Shows a conversation's page, or the launch view while the id in the address has the prefix of a
 * launch. The inner route reads the record, the start task and the active backend and passes them
 * to small hooks with one job each: clearing what the last conversation left, keeping the cached
 * lists in step, giving back unsent messages, and leaving a conversation that is missing or failed
 * to start. When the backend has changed under the page it renders nothing, though its hooks go on
 * running. Otherwise the chat or the panel is rendered inside the socket scope.
 */
import { useQueryClient } from "@tanstack/react-query";
import { type ReactNode, useEffect, useLayoutEffect } from "react";
import { useTranslation } from "react-i18next";
import { useLocation } from "react-router";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import {
  changeCachedConversation,
  setCachedExecutionStatus,
} from "#/hooks/conversations/cached-conversations.ts";
import {
  isDefaultConversationTitle,
  useConversationRecord,
} from "#/hooks/conversations/use-conversation-record.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useIsAuthed } from "#/hooks/settings/use-is-authed.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { useConversationPanelRoute } from "#/hooks/use-conversation-panel-route.ts";
import { useStartTaskHandoff } from "#/hooks/use-start-task-handoff.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { LAUNCH_ID_PREFIX } from "#/stores/conversation-launch-store.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { useExecutionStatusStore } from "#/stores/execution-status-store.ts";
import { isReturnedIn } from "#/stores/pending-message.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { isTaskConversationId } from "#/utils/conversations/conversation-local-storage.ts";
import { isLiveExecutionStatus } from "#/utils/conversations/execution-status.ts";
import { setFirstMessage } from "#/utils/conversations/first-message.ts";
import { rememberLastConversation } from "#/utils/conversations/last-conversation.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { ConversationSocketScope } from "./conversation-socket-scope.tsx";
import { useAutoResumePausedSandbox } from "./use-auto-resume-paused-sandbox.ts";
import { useConversationErrorToasts } from "./use-conversation-error-toasts.ts";
import { useHasBackendChanged } from "./use-has-backend-changed.ts";
import { useLeaveMissingConversation } from "./use-leave-missing-conversation.ts";
import { useServerIdInAddress } from "./use-server-id-in-address.ts";

type ConversationAppRouteProps = {
  chat: ReactNode;
  /** Takes the chat's place in a narrow window. */
  panel: (showChat: () => void) => ReactNode;
  /** Gives the composer back what was not sent to the conversation. */
  recoverAttachments: (conversationId: string) => void;
};

/** What other stores hold of the last conversation must be gone before this one reports anything. */
function useFreshConversationState(conversationId: string): void {
  // Layout effects run before the ordinary effects of the same commit. With useEffect, the effects
  // of the children would run first, and the reset would wipe out what they had just reported.
  useLayoutEffect(() => {
    useConversationStore.getState().resetConversationState();
    useExecutionStatusStore.getState().reset();
    useErrorMessageStore.getState().removeErrorMessage();
  }, [conversationId]);
}

/** The list would otherwise learn only with its next refresh what the page has long been told. */
function useListedExecutionStatus(conversationId: string): void {
  const queryClient = useQueryClient();
  const status = useExecutionStatusStore(({ executionStatusByConversation }) =>
    getOwn(executionStatusByConversation, conversationId),
  );
  useEffect(() => {
    // While no status has been reported, the cached one stays as it is.
    if (status) setCachedExecutionStatus(queryClient, conversationId, status);
  }, [queryClient, conversationId, status]);

  // The effect depends on this boolean and not on the status, so a change from one live status to
  // another doesn't ask for the record again.
  const isLive = isLiveExecutionStatus(status);
  useEffect(() => {
    if (!isLive) return;
    // The first run after a stop goes by the user's settings of now, which the record tells.
    const queryKey = CONVERSATION_QUERY_KEYS.detailsOf(conversationId);
    void queryClient.invalidateQueries({ queryKey });
  }, [queryClient, conversationId, isLive]);
}

/** The same with the title that the agent has found. */
function useListedTitle({ id, title = null, title_generation }: Partial<AppConversation>): void {
  const queryClient = useQueryClient();
  useEffect(() => {
    // Without a record there is no id, and a default title would tell the list nothing new.
    if (!id || isDefaultConversationTitle(title, id)) return;
    // Only a cached title that is still the default gives way. One that was set in the meantime
    // stays, and the entry is then returned unchanged.
    changeCachedConversation(queryClient, id, (known) =>
      isDefaultConversationTitle(known.title, id) ? { ...known, title, title_generation } : known,
    );
  }, [queryClient, id, title, title_generation]);
}

function useAttachmentRecovery(
  conversationId: string,
  hasBackendChanged: boolean,
  recoverAttachments: (conversationId: string) => void,
): void {
  const active = useActiveBackend();
  const returned = usePendingMessageStore(({ pendingMessages }) =>
    pendingMessages.find(isReturnedIn(conversationId, active)),
  );
  // Nothing is given back while the backend has changed, and the effect runs again when that flag
  // does. The callback is a dependency too: a caller that makes a new one on each render would
  // have it called each time while a returned message is there.
  useEffect(() => {
    if (returned && !hasBackendChanged) recoverAttachments(conversationId);
  }, [returned, hasBackendChanged, conversationId, recoverAttachments]);
}

/** A conversation that could not be started anew is still there as it was. */
function useReturnFromFailedResume(hasFailed: boolean, detail: string | null | undefined): void {
  const { t } = useTranslation();
  const { navigate } = useNavigation();
  const { state } = useLocation();
  // A location's state can hold anything, null included, so its shape is checked before the id is
  // read. Without an id there is nowhere to return to, and the page stays.
  const resumedId = isRecord(state) ? state.resumedFromConversationId : null;
  useEffect(() => {
    if (!hasFailed || !isFilledText(resumedId)) return;
    displayErrorToast(detail || t(I18nKey.CONVERSATION$FAILED_TO_START_FROM_TASK));
    // Replacing the address keeps the failed start out of the history, so the back button doesn't
    // lead to it again.
    void navigate(`/conversations/${encodePathSegment(resumedId)}`, { replace: true });
  }, [hasFailed, resumedId, detail, navigate, t]);
}

function useLastConversation(conversationId: string | null): void {
  const { backend, orgId } = useActiveBackend();
  useEffect(() => {
    // A start task's id isn't remembered, only a conversation's. The caller passes null when the
    // backend has changed, since the id would otherwise be stored under the wrong backend.
    if (!conversationId || isTaskConversationId(conversationId)) return;
    rememberLastConversation(backend.id, orgId, conversationId);
  }, [backend.id, orgId, conversationId]);
}

/** From now on the conversation itself holds what it was started with. */
function useArrivedFirstMessage(conversationId: string | undefined): void {
  useEffect(() => {
    if (conversationId) setFirstMessage(conversationId, null);
  }, [conversationId]);
}

function ConversationAppRoute({ chat, panel, recoverAttachments }: ConversationAppRouteProps) {
  const { conversationId } = useConversationId();
  const { navigate } = useNavigation();
  const { isTask, taskStatus, taskDetail } = useStartTaskHandoff();
  const { data: conversation, isSuccess } = useConversationRecord();
  const { data: isAuthed } = useIsAuthed();
  const hasBackendChanged = useHasBackendChanged(conversationId);
  // Missing means that the lookup succeeded and found nothing, for a user known to be signed in,
  // on the page's own backend. While the record loads, or after its request failed, the page
  // stays, because the conversation may well exist.
  const isMissing = isSuccess && !conversation && isAuthed === true && !hasBackendChanged;

  useServerIdInAddress(conversationId, conversation);
  useFreshConversationState(conversationId);
  useListedExecutionStatus(conversationId);
  useListedTitle(conversation ?? {});
  useAttachmentRecovery(conversationId, hasBackendChanged, recoverAttachments);
  // Only a start task can fail in this way. Its detail, if there is one, becomes the text of the
  // toast.
  useReturnFromFailedResume(isTask && taskStatus === "ERROR", taskDetail);
  useLeaveMissingConversation(conversationId, isMissing);
  useArrivedFirstMessage(conversation?.id);
  useAutoResumePausedSandbox({ conversationId, conversation, hasBackendChanged });
  useConversationErrorToasts();
  useLastConversation(hasBackendChanged ? null : conversationId);
  const isPanelShown = useConversationPanelRoute(conversationId);

  // This comes after the hooks, which must run on each render. It also takes the socket scope off
  // the page, so nothing connects to the old conversation through the new backend.
  if (hasBackendChanged) return null;
  // An address opened straight at the panel has index 0 and no chat before it. Going back would
  // then leave the app, so the chat's address takes the panel's place.
  function showChat(): void {
    // The router numbers what it adds to the history. Before the panel that is always the chat.
    if (window.history.state?.idx > 0) window.history.back();
    else void navigate(`/conversations/${encodePathSegment(conversationId)}`, { replace: true });
  }
  // The scope is around both, so it stays mounted when the chat and the panel change places.
  return (
    <ConversationSocketScope conversationId={conversationId}>
      {isPanelShown ? panel(showChat) : chat}
    </ConversationSocketScope>
  );
}

/** The page of a conversation, from the moment when its start is asked for. */
export function ConversationRoute({
  launchView,
  ...slots
}: ConversationAppRouteProps & {
  /** For a start that no backend has answered yet. */
  launchView: ReactNode;
}) {
  const { conversationId } = useConversationId();
  // The hooks for the record, the task and the sandbox are in the inner component, so none of them
  // runs with the id of a launch.
  return conversationId.startsWith(LAUNCH_ID_PREFIX) ? (
    launchView
  ) : (
    <ConversationAppRoute {...slots} />
  );
}
