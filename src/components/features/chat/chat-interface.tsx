/*
 * Puts the page of a conversation together: a scroll area with the messages above, the bottom
 * stack below. One hook supplies the chat state, which goes whole to the content and without its
 * events to the stack. The scroll element is shared by the hooks that follow the end of the list,
 * load older events and limit the selection. Submitting is wired to scrolling and clearing, so a
 * queued message can bring the end into view. Another hook marks the session complete when its
 * conditions are met.
 */
import { use, useLayoutEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { MinimalComposerContext } from "#/components/blocks/composer/minimal-composer-context.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useWorkspaceQueryRefresh } from "#/hooks/use-workspace-query-refresh.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { isPendingIn, usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { useSessionActivityStore } from "#/stores/session-activity-store.ts";
import { ChatBottomStack } from "./chat-bottom-stack.tsx";
import { ChatMessagesSkeleton } from "./chat-messages-skeleton.tsx";
import { useSessionActivity } from "./list/use-session-activity.ts";
import { ChatContent, ChatSuggestions } from "./later-parts.ts";
import { ScrollProvider } from "./shared/chat-scroll-context.tsx";
import { useScrollToBottom } from "./shared/use-scroll-to-bottom.ts";
import { useChatSelectionClamp } from "./use-chat-selection-clamp.ts";
import { type ChatState, useChatState } from "./use-chat-state.ts";
import { useChatSubmit } from "./use-chat-submit.ts";
import { useOlderEventsOnScroll } from "./use-older-events-on-scroll.ts";
import { useClearConversation } from "./use-clear-conversation.ts";
import { usePlanBuildShortcut } from "./use-plan-build-shortcut.ts";
import { useScrollToModelAnswer } from "./use-scroll-to-model-answer.ts";

/** A start is over once the conversation is connected and has the first message, or refused it. */
function useCompleteSession({ conversationId, session, socket }: ChatState): void {
  const { key } = useSessionActivity(conversationId);
  // A message that failed no longer counts as being sent. With only failed ones left the start can
  // end, while one failed and one still on its way keep it open.
  const isSending = usePendingMessageStore(({ pendingMessages }) =>
    pendingMessages.filter(isPendingIn(conversationId)).some(({ status }) => status !== "error"),
  );
  // All three have to hold in the same render. An open socket alone isn't enough, since the first
  // message may still be pending.
  const isDone =
    session?.phase === "connecting" && socket?.connectionState === "OPEN" && !isSending;
  const sessionId = session?.id;
  // The effect depends on the id and not on the session object, so a new object for the same
  // session doesn't complete it again. As a layout effect it updates the store before the browser
  // paints.
  useLayoutEffect(() => {
    if (isDone && sessionId) useSessionActivityStore.getState().complete(key, sessionId);
  }, [isDone, sessionId, key]);
}

/**
 * An empty list alone doesn't mean a new conversation: messages may be loading or pending, or
 * there may be entries that aren't in the list. Any one of these flags keeps the suggestions away,
 * and undefined counts as false.
 */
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

/** Over the messages, which it would move if it stood among them. */
function FetchingOlderMessages() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div className="pointer-events-none absolute inset-x-0 top-2 flex justify-center">
      <div
        role="status"
        className="border-border bg-surface-raised text-muted flex h-7 items-center gap-2 rounded-full border px-3 text-xs"
      >
        <LoadingSpinner size="small" className="size-4" outerClassName="size-4" />
        {t(I18nKey.CHAT_INTERFACE$FETCHING_OLDER_MESSAGES)}
      </div>
    </div>
  );
}

/** A conversation as it is read and written. */
export function ChatInterface() {
  const chat = useChatState();
  // The two lists are taken out because they change with the events. Left in, they would defeat
  // the memo of ChatBottomStack on each event.
  const { events: _events, renderableEvents, ...calmChat } = chat;
  const { conversationId } = chat;
  const shouldHideSuggestions = useConversationStore((store) => store.shouldHideSuggestions);
  const { enabled: isSetup } = use(MinimalComposerContext);

  const scrollRef = useRef<HTMLDivElement>(null);
  // The list needs the element itself, which is there only after the first render.
  const [scrollParent, setScrollParent] = useState<HTMLElement | null>(null);
  // Setting state in a layout effect brings a second render before the first paint, so the user
  // doesn't see the state without the element. The empty dependencies rely on the scroll element
  // staying mounted as long as this component.
  useLayoutEffect(() => setScrollParent(scrollRef.current), []);

  // The result is used twice: its scroll function goes to the hooks below, and the whole goes into
  // the provider, where the bottom stack reads whether the end is in view.
  const scroll = useScrollToBottom(scrollRef, conversationId);
  const { scrollDomToBottom } = scroll;
  const older = useOlderEventsOnScroll({ conversationId, scrollRef });

  useWorkspaceQueryRefresh();
  useChatSelectionClamp(scrollRef);
  useScrollToModelAnswer(conversationId, scrollDomToBottom);
  useCompleteSession(chat);
  usePlanBuildShortcut(chat.curAgentState, scrollDomToBottom);

  const { clear, isClearing } = useClearConversation();
  // The count is of the events that can be shown, not of all that were received.
  const submit = useChatSubmit({
    conversationId,
    totalEvents: renderableEvents.length,
    onQueued: scrollDomToBottom,
    onClear: clear,
  });
  // While the chat is loading, the skeleton stands beside the content, whose fallback is then
  // switched off, or two skeletons would show as the code loads. A suggestion isn't submitted here
  // but put in the conversation store as the message to send. Scroll anchoring by the browser is
  // off, so it doesn't correct the position by itself when older messages come in above.
  return (
    <ScrollProvider value={scroll}>
      <div className="flex h-full min-h-0 w-full flex-col">
        <div className="relative min-h-0 flex-1 group-data-composer-only/chat:hidden">
          <div
            ref={scrollRef}
            data-testid="chat-scroll"
            // For the keys that scroll.
            tabIndex={0}
            onScroll={older.loadIfNear}
            onWheel={({ deltaY, currentTarget }) => {
              // At the very top no scroll event follows, as nothing can move. A wheel turn upward,
              // with deltaY of -100 at scrollTop 0, asks for older events here. At scrollTop 40
              // the same turn scrolls, and the scroll handler asks instead.
              if (deltaY < 0 && currentTarget.scrollTop <= 0) older.loadIfNear();
            }}
            className="h-full [scrollbar-gutter:stable_both-edges] overflow-y-auto -outline-offset-2 [overflow-anchor:none]"
          >
            <div className="mx-auto flex w-full max-w-3xl flex-col px-4 pt-4 pb-6">
              {chat.isLoading && <ChatMessagesSkeleton />}
              <ChatContent
                chat={chat}
                older={older}
                scrollParent={scrollParent}
                fallback={!chat.isLoading && <ChatMessagesSkeleton />}
              />
            </div>
          </div>
          {older.isLoadingOlder && <FetchingOlderMessages />}
          {showsSuggestions(chat) && !shouldHideSuggestions && !isSetup && (
            <ChatSuggestions
              onSuggestionsClick={(prompt) =>
                useConversationStore.getState().setMessageToSend(prompt)
              }
            />
          )}
        </div>
        <div className="mx-auto w-full max-w-3xl px-4">
          <ChatBottomStack {...calmChat} onSubmit={submit} isClearing={isClearing} />
        </div>
      </div>
    </ScrollProvider>
  );
}
