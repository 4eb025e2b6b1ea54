/*
 * Stacks the banners, the message box and the git bar under the messages. The chat state comes in
 * as separate props, and hooks add the record, the project, the scroll position and whether the
 * connection is being recovered. From these each banner gets its own condition, while one shared
 * flag closes both the message box and the git bar. When the sandbox is gone, a notice takes the
 * place of both.
 */
import { memo, use } from "react";
import { useTranslation } from "react-i18next";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { CompactAgentStatusContext } from "#/components/blocks/agent-status/compact-agent-status-context.ts";
import {
  InteractiveChatBox,
  type SendMessage,
} from "#/components/blocks/composer/interactive-chat-box.tsx";
import { MinimalComposerContext } from "#/components/blocks/composer/minimal-composer-context.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useConversationProjectTag } from "#/hooks/projects/use-conversation-project-tag.ts";
import { useAgentState } from "#/hooks/use-agent-state.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { AgentState } from "#/types/agent-state.ts";
import { getResolvedTagValue } from "#/utils/conversations/conversation-tag-flags.ts";
import { ConversationErrorBanner } from "./banners/conversation-error-banner.tsx";
import { LlmNotConfiguredBanner } from "#/components/blocks/llm-not-configured-banner.tsx";
import { ReconnectingBanner, ServerEndedBanner } from "./banners/reconnecting-banner.tsx";
import { SandboxUnavailableNotice } from "./banners/sandbox-unavailable-notice.tsx";
import { GitControlBarRoom } from "./git-control-bar/git-control-bar-room.tsx";
import {
  BtwMessages,
  ConfirmationModeIndicator,
  GitControlBar,
  HostedSessionBanner,
  ResolvedConversationBanner,
  SilentModelBanner,
  SkillInstallRestartBanner,
} from "./later-parts.ts";
import { ScrollToBottomButton } from "./scroll-to-bottom-button.tsx";
import { useScrollContext } from "./shared/chat-scroll-context.tsx";
import type { CalmChatState } from "./use-chat-state.ts";

/**
 * The same object goes along with each suggestion that is sent, so its lists must stay empty: a
 * receiver that added to them would attach files to the next suggestion too.
 */
const NO_ATTACHMENTS = { images: [], files: [], imagesMarkedUploadAsFile: [] };

/**
 * The dot is decoration and hidden from screen readers, which read the text beside it. It stands
 * still for users who ask for reduced motion.
 */
function StartingPill() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <span className="border-border bg-surface-raised flex h-7 items-center gap-2 rounded-full border px-3 text-xs">
      <span
        aria-hidden
        className="bg-warning size-2 animate-pulse rounded-full motion-reduce:animate-none"
      />
      {t(I18nKey.COMMON$STARTING)}
    </span>
  );
}

/**
 * True only while the agent state of the conversation under recovery is running and nothing else
 * explains the pause. An error message, a lost sandbox, or a pending message with a label each
 * take precedence, so the user isn't told two things at once.
 */
function useIsReconnecting({ socket, isSandboxGone, pendingLabel, hasPending }: CalmChatState) {
  const recovering = useAgentState(socket?.recoveryConversationId ?? undefined);
  // The selector returns a boolean, so a change from one error text to another causes no render
  // here. Only null counts as no error.
  const hasError = useErrorMessageStore((store) => store.errorMessage !== null);
  return (
    recovering.curAgentState === AgentState.RUNNING &&
    !hasError &&
    !isSandboxGone &&
    !(pendingLabel && hasPending)
  );
}

/** Between the messages and the window's end: what the user should know, and where they write. */
export const ChatBottomStack = memo(function ChatBottomStack({
  onSubmit,
  isClearing,
  ...chat
}: CalmChatState & {
  /**
   * The memo compares props one by one, so this function has to keep its identity between renders
   * of the parent. A new one each time would render the whole stack again.
   */
  onSubmit: SendMessage;
  /** Another conversation takes the place of this one. */
  isClearing: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { enabled: isSetup, minimal: isMinimal } = use(MinimalComposerContext);
  const { hitBottom, scrollDomToBottom } = useScrollContext();
  const isReconnecting = useIsReconnecting(chat);
  const { conversationId, socket, isTask, hasPending, curAgentState } = chat;
  const { data: record } = useConversationRecord();
  const projectId = useConversationProjectTag();
  const { dravSessionId } = useActiveBackend().backend;
  // A start task, a missing model or a running clear each close the message box. The git bar is
  // closed by the same flag, and also while the agent waits for the user's confirmation.
  const isClosed = isTask || chat.isLlmMissing || isClearing;
  // While the chat is loading, its skeleton says as much.
  const isStarting =
    !chat.isLoading && (curAgentState === AgentState.LOADING || curAgentState === AgentState.INIT);

  // Only the key is chosen here. It is translated and used during a setup, and at other times the
  // box gets undefined and falls back on its own placeholder.
  const setupPlaceholder = isMinimal
    ? I18nKey.AUTOMATION_SETUP$DOCKED_COMPOSER_PLACEHOLDER
    : I18nKey.AUTOMATION_SETUP$CONVERSATION_COMPOSER_PLACEHOLDER;

  // The banners split the socket's states between them. The hosted session banner needs a socket
  // that isn't open, and the silent model banner one that is. Once the server has ended, its
  // banner shows and the reconnecting one is held back, so no retry is offered there. Keys with
  // the conversation's id give each conversation fresh banner state. The silent- prefix is needed
  // because the skill banner is a sibling with the bare id as its key, and React requires siblings
  // to differ. The row with the indicator and the pill hides itself when both render nothing.
  return (
    <div className="relative flex flex-col gap-2 pb-3">
      {!chat.isSandboxGone && !hitBottom && (
        <div className="pointer-events-none absolute inset-x-0 bottom-full z-10 flex justify-center pb-3">
          <ScrollToBottomButton onClick={scrollDomToBottom} />
        </div>
      )}
      {!chat.isSandboxGone && (
        // Not over the messages, whose last line it would cover.
        <div className="flex items-center gap-2 pt-2 empty:hidden">
          <ConfirmationModeIndicator />
          {isStarting && !isTask && !hasPending && <StartingPill />}
        </div>
      )}
      {conversationId && (
        // Its own for each conversation: who has gone to another one isn't called away from there.
        <SkillInstallRestartBanner key={conversationId} conversationId={conversationId} />
      )}
      {dravSessionId && socket && socket.connectionState !== "OPEN" && (
        <HostedSessionBanner sessionId={dravSessionId} />
      )}
      {socket?.hasServerEnded && <ServerEndedBanner />}
      {socket && !socket.hasServerEnded && isReconnecting && (
        <ReconnectingBanner state={socket.recoveryState} onRetry={socket.reconnect} />
      )}
      {conversationId && socket?.connectionState === "OPEN" && (
        <SilentModelBanner key={`silent-${conversationId}`} conversationId={conversationId} />
      )}
      <ConversationErrorBanner />
      {conversationId && <BtwMessages conversationId={conversationId} />}
      {!chat.isSandboxGone && <LlmNotConfiguredBanner />}
      {chat.isSandboxGone ? (
        <SandboxUnavailableNotice hasFailed={chat.hasSandboxFailed} />
      ) : (
        <>
          {record && projectId && getResolvedTagValue(record.tags) && (
            <ResolvedConversationBanner
              key={`resolved-${record.id}`}
              conversation={record}
              projectId={projectId}
            />
          )}
          <CompactAgentStatusContext
            value={
              isTask || hasPending || chat.isSessionStarting || curAgentState === AgentState.RUNNING
            }
          >
            <InteractiveChatBox
              onSubmit={onSubmit}
              disabled={isClosed}
              placeholder={isSetup ? t(setupPlaceholder) : undefined}
            />
          </CompactAgentStatusContext>
          {conversationId && !isSetup && (
            <GitControlBar
              key={conversationId}
              fallback={
                <GitControlBarRoom
                  hasFolder={Boolean(
                    getStoredConversationMetadata(conversationId)?.selected_workspace,
                  )}
                />
              }
              conversationId={conversationId}
              disabled={isClosed || curAgentState === AgentState.AWAITING_USER_CONFIRMATION}
              // What is attached belongs to the message that the user is writing.
              onSuggestionsClick={(prompt) => onSubmit(prompt, NO_ATTACHMENTS)}
            />
          )}
        </>
      )}
    </div>
  );
});
