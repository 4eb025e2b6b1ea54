import { useEffect, useLayoutEffect, useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useWorkspaceQueryRefresh } from "#/hooks/use-workspace-query-refresh.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useGoalStore } from "#/stores/goal-store.ts";
import { useSessionActivityStore } from "#/stores/session-activity-store.ts";
import { ChatBottomStack } from "./chat-bottom-stack.tsx";
import { ChatMessagesSkeleton } from "./chat-messages-skeleton.tsx";
import { ChatSuggestions } from "./chat-suggestions.tsx";
import { Messages, type MessagesHandle } from "./list/messages.tsx";
import { useSessionActivity } from "./list/use-session-activity.ts";
import { GoalStatusMessage } from "./messages/goal-status-message.tsx";
import { ModelSwitchMessages } from "./messages/model-switch-messages.tsx";
import { PendingMessages } from "./pending-messages.tsx";
import { ScrollProvider } from "./shared/chat-scroll-context.tsx";
import { useScrollToBottom } from "./shared/use-scroll-to-bottom.ts";
import { useIsStreamedTextAnimating } from "./shared/use-streamed-text.ts";
import { StartTaskStatus } from "./start-task-status.tsx";
import { useChatSelectionClamp } from "./use-chat-selection-clamp.ts";
import { type ChatState, useChatState } from "./use-chat-state.ts";
import { useChatSubmit } from "./use-chat-submit.ts";
import { useOlderEventsOnScroll } from "./use-older-events-on-scroll.ts";
import { usePlanBuildShortcut } from "./use-plan-build-shortcut.ts";

/** A start is over once the conversation is connected and has the first message. */
function useCompleteSession({ conversationId, session, socket, hasPending }: ChatState): void {
  const { key } = useSessionActivity(conversationId);
  const isDone =
    session?.phase === "connecting" && socket?.connectionState === "OPEN" && !hasPending;
  const sessionId = session?.id;
  useLayoutEffect(() => {
    if (isDone && sessionId) useSessionActivityStore.getState().complete(key, sessionId);
  }, [isDone, sessionId, key]);
}

const showsSuggestions = (chat: ChatState): boolean =>
  chat.isRuntimeReady &&
  chat.renderableEvents.length === 0 &&
  ![
    chat.hasSubstantiveAgentActions,
    chat.hasPending,
    chat.userEventsExist,
    chat.hasModelEntries,
    chat.isLoading,
    chat.isTask,
    chat.isSandboxGone,
    chat.isLlmMissing,
  ].some(Boolean);

/** A conversation as it is read and written. */
export function ChatInterface() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const chat = useChatState();
  const { conversationId, session, isSessionStarting, pendingLabel } = chat;
  const goal = useGoalStore((store) => store.statusByConversation[conversationId ?? ""]);
  const activeGoal = goal?.active ? goal : undefined;
  const shouldHideSuggestions = useConversationStore((store) => store.shouldHideSuggestions);

  const scrollRef = useRef<HTMLDivElement>(null);
  const listRef = useRef<MessagesHandle>(null);
  // The list needs the element itself, which is there only after the first render.
  const [scrollParent, setScrollParent] = useState<HTMLElement | null>(null);
  useLayoutEffect(() => setScrollParent(scrollRef.current), []);

  const scroll = useScrollToBottom(scrollRef, useIsStreamedTextAnimating());
  const { autoScroll, scrollDomToBottom, onChatBodyScroll } = scroll;
  const older = useOlderEventsOnScroll({ chat, scrollRef, listRef });

  useWorkspaceQueryRefresh();
  useChatSelectionClamp(scrollRef);
  useCompleteSession(chat);
  usePlanBuildShortcut(chat.curAgentState, scrollDomToBottom);

  const totalEvents = chat.renderableEvents.length;
  const goalRound = activeGoal && `${activeGoal.iteration} ${activeGoal.status}`;
  useEffect(() => {
    if (autoScroll && !older.isHolding()) scrollDomToBottom();
    // Whoever scrolls down to the end is there already.
    // oxlint-disable-next-line react/exhaustive-deps
  }, [totalEvents, chat.hasPending, goalRound]);

  const submit = useChatSubmit({ conversationId, totalEvents, onQueued: scrollDomToBottom });
  // Always the same element, or each key press would render the whole list anew.
  const pendingMessages = useMemo(
    () => <PendingMessages pendingLabel={pendingLabel} showPendingStatus={!isSessionStarting} />,
    [pendingLabel, isSessionStarting],
  );

  return (
    <ScrollProvider value={scroll}>
      <div className="flex h-full min-h-0 w-full flex-col">
        <div className="relative min-h-0 flex-1">
          <div
            ref={scrollRef}
            data-testid="chat-scroll"
            onScroll={({ currentTarget }) => {
              onChatBodyScroll(currentTarget);
              older.loadIfNear();
            }}
            onWheel={({ deltaY, currentTarget }) => {
              if (deltaY < 0 && currentTarget.scrollTop <= 0) older.loadIfNear();
            }}
            className="h-full [scrollbar-gutter:stable_both-edges] overflow-y-auto [overflow-anchor:none]"
          >
            <div className="mx-auto flex w-full max-w-3xl flex-col gap-2 px-4 pt-4 pb-6">
              {chat.isLoading && <ChatMessagesSkeleton />}
              {older.isLoadingOlder && (
                <div
                  role="status"
                  className="text-muted flex items-center justify-center gap-2 py-2 text-xs"
                >
                  <LoadingSpinner size="small" className="size-4" outerClassName="size-4" />
                  {t(I18nKey.CHAT_INTERFACE$FETCHING_OLDER_MESSAGES)}
                </div>
              )}
              {conversationId && (
                <ModelSwitchMessages conversationId={conversationId} anchorEventId={null} />
              )}
              {chat.isTask && (
                <>
                  {pendingMessages}
                  <StartTaskStatus />
                </>
              )}
              {!chat.isTask && chat.showsList && (
                <Messages
                  ref={listRef}
                  messages={chat.renderableEvents}
                  allEvents={chat.events}
                  hasOlderEvents={older.hasOlderEvents}
                  pendingMessages={pendingMessages}
                  pendingSessionId={isSessionStarting ? session?.id : undefined}
                  scrollParent={scrollParent}
                />
              )}
              {activeGoal && <GoalStatusMessage status={activeGoal} />}
            </div>
          </div>
          {showsSuggestions(chat) && !shouldHideSuggestions && (
            <ChatSuggestions
              onSuggestionsClick={(prompt) =>
                useConversationStore.getState().setMessageToSend(prompt)
              }
            />
          )}
        </div>
        <div className="mx-auto w-full max-w-3xl px-4">
          <ChatBottomStack chat={chat} onSubmit={submit} />
        </div>
      </div>
    </ScrollProvider>
  );
}
