/*
 * Lays out what stands in the scroll area: model switches, the messages or the progress of a start
 * task, the goal, and the announcement of answers. A start task shows the pending messages
 * directly, while a conversation hands them to the list, which places them itself. The branches
 * exclude each other, so one memoized element serves both. Everything sits inside the provider for
 * workspace files.
 */
import { use, useMemo } from "react";
import { MinimalComposerContext } from "#/components/blocks/composer/minimal-composer-context.tsx";
import { WorkspaceFilesProvider } from "#/hooks/workspace-files/workspace-files-context.tsx";
import { useGoalStore } from "#/stores/goal-store.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { AnswerAnnouncement } from "./answer-announcement.tsx";
import { Messages } from "./list/messages.tsx";
import { GoalStatusMessage } from "./messages/goal-status-message.tsx";
import { ModelSwitchMessages } from "./messages/model-switch-messages.tsx";
import { PendingMessages } from "./pending-messages.tsx";
import { PathLinksEnabledContext } from "./steps/event-title.tsx";
import { StartTaskStatus } from "./start-task-status.tsx";
import type { ChatState } from "./use-chat-state.ts";
import { useFilledView, type useOlderEventsOnScroll } from "./use-older-events-on-scroll.ts";

/** All that a conversation holds. Most of the code of its page, and not needed to write in it. */
export function ChatContent({
  chat,
  older,
  scrollParent,
}: {
  /**
   * The full state with its events, unlike the reduced one that ChatBottomStack gets, so this part
   * renders again as events arrive.
   */
  chat: ChatState;
  older: ReturnType<typeof useOlderEventsOnScroll>;
  /**
   * Null on the first render, since ChatInterface can pass the element only once it is mounted.
   */
  scrollParent: HTMLElement | null;
}) {
  const { conversationId, session, isSessionStarting, pendingLabel } = chat;
  // An automation's form stands where its files would open.
  const { enabled: isSetup } = use(MinimalComposerContext);
  // Looked up by conversation, so a goal of another one doesn't show here. There may be none,
  // hence the optional access below.
  const goal = useGoalStore((store) => getOwn(store.statusByConversation, conversationId));
  useFilledView(scrollParent, chat, older);
  // Always the same element, or each key press would render the whole list anew.
  const pendingMessages = useMemo(
    () => <PendingMessages pendingLabel={pendingLabel} showPendingStatus={!isSessionStarting} />,
    [pendingLabel, isSessionStarting],
  );
  // Neither branch shows when the chat isn't a task and has no list to show yet, and pending
  // messages are then absent as well. The list gets a session id only while a session is starting.
  // The key on the announcement makes it start afresh in another conversation, so what it
  // remembers of one isn't applied to the next. Without a socket, the history counts as not ready.
  return (
    <WorkspaceFilesProvider>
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
        <PathLinksEnabledContext value={!isSetup}>
          <Messages
            messages={chat.renderableEvents}
            allEvents={chat.events}
            hasOlderEvents={older.hasOlderEvents}
            pendingMessages={pendingMessages}
            pendingSessionId={isSessionStarting ? session?.id : undefined}
            scrollParent={scrollParent}
          />
        </PathLinksEnabledContext>
      )}
      {goal?.active && <GoalStatusMessage status={goal} />}
      <AnswerAnnouncement
        key={conversationId}
        events={chat.events}
        isStarting={isSessionStarting && session?.kind === "initialize"}
        isHistoryReady={chat.socket?.isHistoryReady ?? false}
      />
    </WorkspaceFilesProvider>
  );
}
