/*
 * Follows the open conversation and its first planning conversation over two event streams, and
 * hands them to the components below as one connection. The stored history tells the main stream
 * where to take up, so that stream gets no address until the history has been looked up. New
 * events go from the streams into the effects of their conversation, while messages go out by the
 * mode they are sent in. The recovery state, a reconnect by hand and the end of the server concern
 * the watched stream: the planner's in plan mode once it has an address, otherwise the main one.
 */
import { useQueryClient } from "@tanstack/react-query";
import type { UserMessage } from "@velquin/agent-server-client";
import { type ReactNode, useCallback, useEffect } from "react";
import { recordBackendSuccess } from "#/api/backend-registry/health-store.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { buildWebSocketUrl } from "#/api/agent-server-config.ts";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { EventService } from "#/api/event-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { runHistoryEffects } from "#/hooks/conversation-effects/run-history-effects.ts";
import { runMainEventEffects } from "#/hooks/conversation-effects/run-main-event-effects.ts";
import { runPlanningEventEffects } from "#/hooks/conversation-effects/run-planning-event-effects.ts";
import { usePlanFile } from "#/hooks/conversation-effects/use-plan-file.ts";
import { findCachedConversation } from "#/hooks/conversations/cached-conversations.ts";
import { BACKEND_HEALTH_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useMessageSending } from "#/hooks/sending/use-message-sending.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { useExecutionStatusStore } from "#/stores/execution-status-store.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import type { WebsocketConnectionState } from "#/types/websocket-connection-state.ts";
import {
  ConversationWebSocketContext,
  type ConversationWebSocketValue,
} from "./conversation-websocket-context.ts";
import type { SocketSurroundings } from "./reconnecting-websocket.ts";
import { useStoredHistory } from "./use-conversation-history.ts";
import { useEventStream } from "./use-event-stream.ts";
import { useLostLaunches } from "./use-lost-launches.ts";
import { useLostMessages } from "./use-lost-messages.ts";
import { usePageLifecycle } from "./use-page-lifecycle.ts";

type ConversationWebSocketProviderProps = {
  conversationId: string | null;
  /** Null while the conversation can't be reached. */
  conversationUrl: string | null;
  sessionApiKey: string | null;
  /** The planning conversations, of which the first streams into this one. */
  subConversations: AppConversation[];
  /**
   * Can be known before `subConversations` is there; the first id then stands in for the
   * planner's.
   */
  subConversationIds: string[];
  /** For tests, which have no browser. */
  surroundings?: Partial<SocketSurroundings>;
  children: ReactNode;
};

type FollowedStream = ReturnType<typeof useEventStream>;

/**
 * Without an address the planner has no say. Otherwise a stream that is connecting outweighs the
 * rest, and "OPEN" takes both: "OPEN" with "CONNECTING" gives "CONNECTING", "OPEN" with "CLOSED"
 * gives "CLOSED".
 */
function combineStates(main: FollowedStream, planning: FollowedStream): WebsocketConnectionState {
  if (!planning.address) return main.connectionState;
  const states = [main.connectionState, planning.connectionState];
  if (states.includes("CONNECTING")) return "CONNECTING";
  if (states.every((state) => state === "OPEN")) return "OPEN";
  return states.includes("CLOSING") ? "CLOSING" : "CLOSED";
}

/** Follows the open conversation, and its planning conversation if there is one. */
export function ConversationWebSocketProvider(props: ConversationWebSocketProviderProps) {
  const {
    conversationId,
    conversationUrl,
    sessionApiKey,
    subConversationIds,
    surroundings,
    children,
  } = props;
  const queryClient = useQueryClient();
  const active = useActiveBackend();
  const scope = getBackendScopeKey(active);
  const { history, isPending, isLoading } = useStoredHistory(conversationId, scope);
  const isPlanMode = useConversationStore((state) => state.conversationMode === "plan");

  // Waits for the stored history, because a stream reads it when it connects. Too early, it would
  // find none and ask for everything from the beginning, with an `after_seq` of -1.
  const isReachable = Boolean(conversationId && conversationUrl && !isPending);
  const main = useEventStream({
    conversationId: conversationId ?? "",
    scope,
    address: isReachable ? buildWebSocketUrl(conversationId, conversationUrl) : null,
    sessionApiKey,
    surroundings,
    connectionKey: JSON.stringify([scope, conversationId, conversationUrl, sessionApiKey]),
    getHistory: () => history,
    getEventCount: () =>
      EventService.getEventCount(conversationId ?? "", conversationUrl, sessionApiKey),
    // The past is already over: its events reach the store, but must not set off what a new one
    // does. They come together through `onPastLoaded` instead.
    onNewEvent(event, isPast) {
      if (!isPast) runMainEventEffects(event, { conversationId, queryClient });
    },
    // Wraps the replayed past as a history page, so that it goes through the same effects as a
    // loaded one. There is no next page to ask for.
    onPastLoaded(events) {
      if (!conversationId) return;
      const page = { events, hasMore: false, nextPageId: null, afterSeq: null };
      runHistoryEffects(conversationId, page);
    },
  });

  const planner = props.subConversations[0] ?? null;
  // With an id but no planner yet, the planning stream has no address, and `hasConnectedOnce`
  // stays false until that stream has opened.
  const plannerId = planner?.id ?? subConversationIds[0] ?? null;
  const plannerUrl = planner?.conversation_url ?? null;
  const plannerKey = planner?.session_api_key ?? sessionApiKey;
  // Also needs the main conversation's URL: while that one can't be reached, its planner isn't
  // followed either.
  const planning = useEventStream({
    conversationId: plannerId ?? "",
    scope,
    isFromPlanningAgent: true,
    address:
      conversationUrl && planner && plannerUrl ? buildWebSocketUrl(planner.id, plannerUrl) : null,
    sessionApiKey: plannerKey,
    surroundings,
    getEventCount: () => EventService.getEventCount(plannerId ?? "", plannerUrl, plannerKey),
    // Unlike the main stream's handler, this one passes past events on too, marked by `isReplay`.
    // `readPlan` is assigned further down, from a hook that needs `planning` itself, so this must
    // not be called while rendering.
    onNewEvent(event, isPast) {
      runPlanningEventEffects(event, {
        conversationId,
        planningConversation: planner,
        planningConversationId: plannerId,
        isReplay: isPast,
        readPlan,
        queryClient,
      });
    },
  });
  const { readPlan } = usePlanFile({
    conversationId,
    scope,
    subConversationIds,
    isLoadingHistory: planning.isLoadingFirstReplay,
  });

  usePageLifecycle({
    enabled: Boolean(main.address || planning.address),
    disconnect() {
      main.disconnect();
      planning.disconnect();
    },
    // Leaves an open stream alone: if the main one is "OPEN" and the planner's "CLOSED", just the
    // planner's is opened again. A stream without an address has nowhere to go.
    reconnectIfStale() {
      useErrorMessageStore.getState().clearConnectionError();
      for (const { address, connectionState, reconnect } of [main, planning]) {
        if (address && connectionState !== "OPEN") reconnect();
      }
    },
  });

  // Before `isReady`, part of the replay may still be on its way, and what seems to be missing may
  // yet arrive.
  useLostLaunches({ conversationId, conversationUrl, sessionApiKey }, main.isReady);
  useLostMessages(conversationId, "code", main.isReady);
  // The planner's messages are shown in the conversation that it belongs to.
  useLostMessages(conversationId, "plan", planning.isReady);
  // `hasReceivedFrame` is passed as a function, so that it can be asked at the moment of sending
  // and not just when this was rendered.
  const { sendMessage: send } = useMessageSending({
    main: {
      conversationId,
      conversationUrl,
      sessionApiKey,
      socket: main.socket,
      connectionState: main.connectionState,
      hasReceivedFrame: main.stream.hasReceivedFrame,
    },
    planning: {
      conversationId: plannerId,
      conversationUrl: plannerUrl,
      sessionApiKey: planner?.session_api_key ?? null,
      socket: planning.socket,
      connectionState: planning.connectionState,
      hasReceivedFrame: planning.stream.hasReceivedFrame,
    },
  });
  const { stream: mainStream } = main;
  const { stream: planningStream } = planning;
  // The default mode is read at the call, so a switch between the modes counts at once without a
  // new callback.
  const sendMessage = useCallback(
    async (message: UserMessage, mode = useConversationStore.getState().conversationMode) => {
      const result = await send(message, mode);
      // Only a message that went over the stream is answered there. Expecting one for a queued
      // message would make the connection look silent until the next frame.
      if (!result.queued) (mode === "plan" ? planningStream : mainStream).expectAnswer();
      return result;
    },
    [send, mainStream, planningStream],
  );

  // In plan mode without a planner to connect to, the main stream stays the watched one.
  const isPlannerWatched = isPlanMode && planning.address !== null;
  const watched = isPlannerWatched ? planning : main;
  const { reconnect: reconnectWatched } = watched;
  const { cancel: cancelMainRecovery } = main.recovery;
  const { cancel: cancelPlanningRecovery } = planning.recovery;
  // Ends the recovery of both streams, but opens only the watched one again. The old error goes
  // first, so that one from the new attempt isn't removed with it.
  const reconnect = useCallback(() => {
    useErrorMessageStore.getState().removeErrorMessage();
    cancelMainRecovery();
    cancelPlanningRecovery();
    reconnectWatched();
  }, [cancelMainRecovery, cancelPlanningRecovery, reconnectWatched]);

  const { reconnectIfWaiting: returnMain } = main;
  const { reconnectIfWaiting: returnPlanning } = planning;
  // Calls on both streams, whichever agent the message was for. If sending fails, the error passes
  // through and neither is called.
  const sendAndReturn = useCallback(
    async (...message: Parameters<typeof sendMessage>) => {
      const result = await sendMessage(...message);
      // It took another way to a server that answers: the echo will come over the connection.
      if (result.queued) {
        returnMain();
        returnPlanning();
      }
      return result;
    },
    [sendMessage, returnMain, returnPlanning],
  );

  const { isReconnecting } = main;
  const backendId = active.backend.id;
  // The clean-up doubles as the second probe. It also runs when the provider goes away or the
  // backend changes, and then still probes the backend that it was made for.
  useEffect(() => {
    if (!isReconnecting) return;
    const probeBackend = () => {
      const queryKey = BACKEND_HEALTH_QUERY_KEYS.forBackend(backendId);
      void queryClient.invalidateQueries({ queryKey });
    };
    probeBackend();
    // Once more when the connection is back.
    return probeBackend;
  }, [isReconnecting, backendId, queryClient]);

  const { isReady } = main;
  // Runs whenever the main stream becomes ready, so after each reconnection too. Queries that hold
  // a result are left as they are.
  useEffect(() => {
    if (!isReady) return;
    // What could not be read while the server was away.
    void queryClient.refetchQueries({
      type: "active",
      predicate: ({ state }) => state.status === "error",
    });
  }, [isReady, queryClient]);

  // A cloud's conversations run on servers of their own.
  const isBackendThere = main.isReady && offers(active.backend, "hostFolders");
  useEffect(() => {
    // One that was away for long is no longer probed, and would count as lost.
    if (isBackendThere) recordBackendSuccess(backendId);
  }, [isBackendThere, backendId]);

  // In front of sandboxes a gateway answers for those that only sleep.
  const mayOnlySleep = offers(active.backend, "sandboxes") || Boolean(active.backend.dravSessionId);
  // Where sleeping is possible, the end is not reported at all: the connection isn't shown as
  // closed on its account, and no agent is set to paused.
  const hasServerEnded = watched.hasServerEnded && !mayOnlySleep;
  useEffect(() => {
    if (!hasServerEnded) return;
    // Read once instead of subscribed to, so that a status which changes later doesn't run this
    // again.
    const { executionStatusByConversation, setExecutionStatus } =
      useExecutionStatusStore.getState();
    // The end seen on the watched stream counts for both conversations. A status other than
    // "running", such as "finished", still holds and is kept.
    for (const id of [conversationId, plannerId]) {
      if (!id) continue;
      // One that has just begun may have said nothing itself yet.
      const status =
        executionStatusByConversation[id] ??
        findCachedConversation(queryClient, id)?.execution_status;
      // Agents end with their server. What they do when it is back comes over the stream.
      if (status === "running") setExecutionStatus(id, "paused");
    }
  }, [hasServerEnded, conversationId, plannerId, queryClient]);

  // After the server's end, `connectionState` is "CLOSED" even if both sockets are open, while
  // `mainConnectionState` goes on telling the state of the main stream. `isHistoryReady` waits for
  // the main stream alone; `isLoadingHistory` also covers the planner's first replay.
  const value: ConversationWebSocketValue = {
    connectionState: hasServerEnded ? "CLOSED" : combineStates(main, planning),
    mainConnectionState: main.connectionState,
    recoveryState: watched.recovery.state,
    recoveryConversationId: isPlannerWatched ? plannerId : conversationId,
    hasServerEnded,
    isLoadingHistory: isLoading || planning.isLoadingFirstReplay,
    isHistoryReady: main.isReady,
    // A server that comes back is another one, and a stream that has yet to open breaks no connection.
    hasConnectedOnce:
      !hasServerEnded && main.hasOpened && (plannerId === null || planning.hasOpened),
    sendMessage: sendAndReturn,
    reconnect,
  };
  return <ConversationWebSocketContext value={value}>{children}</ConversationWebSocketContext>;
}
