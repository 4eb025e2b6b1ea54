import { CircleStop } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { CHAT_MARKDOWN_COMPONENTS } from "./chat-markdown-components.tsx";
import { type ChatMessageAction, MessageActionBar } from "./message-action-bar.tsx";
import { MessageTimestamp } from "./message-timestamp.tsx";
import { SendFailure, SendingStatus } from "./pending-message-status.tsx";
import { TruncatableMessageText } from "./truncatable-message-text.tsx";

type ChatMessageProps = {
  /** The source of the message. */
  type: string;
  /** Markdown. */
  message: string;
  /** Shown under the text. */
  children?: ReactNode;
  actions?: readonly ChatMessageAction[];
  isFromPlanningAgent?: boolean;
  /** Of a user's message that the server hasn't confirmed. */
  pendingStatus?: "sending" | "error";
  /** What sending waits for. */
  pendingLabel?: string;
  showPendingStatus?: boolean;
  onRetry?: () => void;
  onDismiss?: () => void;
  onStop?: () => void;
  timestamp?: string;
  /** The text is still being written. */
  isStreaming?: boolean;
};

const NO_ACTIONS: readonly ChatMessageAction[] = [];

/** What someone said. */
export function ChatMessage({
  type,
  message,
  children,
  actions = NO_ACTIONS,
  isFromPlanningAgent = false,
  pendingStatus,
  pendingLabel,
  showPendingStatus = true,
  onRetry,
  onDismiss,
  onStop,
  timestamp,
  isStreaming = false,
}: ChatMessageProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  /** The pointer or the focus is in the message. For a finger: the last tap was. */
  const [isActive, setIsActive] = useState(false);
  const isUser = type === "user";
  const status = isUser ? pendingStatus : undefined;

  return (
    <div className={cn("flex flex-col gap-1 pb-2", isUser && "items-end")}>
      <div
        // Of an article, some screen readers don't tell the name.
        role="group"
        data-testid={`${type}-message`}
        aria-label={t(isUser ? I18nKey.TRANSCRIPT_EXPORT$USER : I18nKey.CHAT_INTERFACE$ASSISTANT)}
        data-active={isActive || undefined}
        onMouseEnter={() => setIsActive(true)}
        onMouseLeave={() => setIsActive(false)}
        onFocus={() => setIsActive(true)}
        onBlur={({ currentTarget }) => setIsActive(currentTarget.matches(":hover"))}
        className={cn(
          "group/message relative min-w-0",
          isUser ? "bg-surface-raised max-w-[80%] rounded-2xl px-4 py-2.5" : "w-full",
          type === "agent" && isFromPlanningAgent && "border-info rounded-lg border px-4 py-2.5",
          status === "error" && "border-danger border",
        )}
      >
        {status !== "sending" && (
          <MessageActionBar
            message={message}
            actions={actions}
            // Without a bubble the text itself begins at the corner.
            className={isUser ? "-top-4" : "bottom-[calc(100%-4px)]"}
          />
        )}
        {isUser ? (
          <TruncatableMessageText message={message} />
        ) : (
          <MarkdownRenderer
            content={message}
            includeStandard
            includeHeadings
            components={CHAT_MARKDOWN_COMPONENTS}
            streaming={isStreaming}
          />
        )}
        {children}
        {status === "sending" && onStop && (
          <button
            type="button"
            aria-label={t(I18nKey.BUTTON$STOP)}
            onClick={onStop}
            // On the edge, level with the text of a single line, and beside the text of any.
            className="bg-surface text-muted hover:text-foreground absolute -right-2 bottom-3 cursor-pointer rounded-full opacity-0 group-data-active/message:opacity-100"
          >
            <CircleStop aria-hidden size={20} />
          </button>
        )}
        {timestamp && !status && (
          <MessageTimestamp
            timestamp={timestamp}
            active={isActive}
            align={isUser ? "right" : "left"}
          />
        )}
      </div>
      {status === "error" && <SendFailure onRetry={onRetry} onDismiss={onDismiss} />}
      {status === "sending" && showPendingStatus && <SendingStatus label={pendingLabel} />}
    </div>
  );
}
