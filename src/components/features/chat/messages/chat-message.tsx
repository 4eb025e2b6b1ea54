import { Square } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { MarkdownRenderer } from "#/components/features/markdown/markdown-renderer.tsx";
import { CopyToClipboardButton } from "#/components/shared/buttons/copy-to-clipboard-button.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useCopyToClipboard } from "#/hooks/use-copy-to-clipboard.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { hoverRevealActionClassName } from "#/utils/hover-reveal-classes.ts";
import { cn } from "#/utils/utils.ts";
import {
  useExpansionState,
  useNestedExpansionKey,
} from "#/components/features/chat/steps/expansion.ts";
import { DEFAULT_MARKDOWN_COMPONENTS } from "#/components/features/chat/steps/markdown-components.tsx";
import { MessageTimestamp } from "./message-timestamp.tsx";
import { TextShimmer } from "./text-shimmer.tsx";

const CLAMP_LINES = 5;
const CLAMP_LENGTH = 360;

const isLongText = (text: string): boolean =>
  text.trim().length > CLAMP_LENGTH || text.split("\n").length > CLAMP_LINES;

export function ChatMessage({
  type,
  message,
  children,
  isFromPlanningAgent = false,
  pendingStatus,
  pendingLabel,
  showPendingStatus = true,
  onRetry,
  onDismiss,
  onStop,
  timestamp,
  isStreaming = false,
}: {
  type: string;
  message: string;
  children?: ReactNode;
  isFromPlanningAgent?: boolean;
  pendingStatus?: "sending" | "error";
  pendingLabel?: string;
  showPendingStatus?: boolean;
  onRetry?: () => void;
  onDismiss?: () => void;
  onStop?: () => void;
  timestamp?: string;
  isStreaming?: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const isUser = type === "user";
  const { isCopied, copy } = useCopyToClipboard(message);
  const { isOpen, toggle } = useExpansionState(useNestedExpansionKey("truncation"));
  const isClamped = isUser && isLongText(message) && !isOpen;
  const isPending = isUser && pendingStatus !== undefined;

  return (
    <div className={cn("group flex flex-col gap-1", isUser && "items-end")}>
      <article
        data-testid={`${type}-message`}
        className={cn(
          "relative min-w-0",
          isUser ? "bg-surface-raised max-w-[85%] rounded-2xl px-4 py-2.5" : "w-full",
          isFromPlanningAgent && !isUser && "border-info rounded-lg border px-4 py-2.5",
          pendingStatus === "error" && "border-danger border",
        )}
      >
        <div className={cn(isClamped && "line-clamp-5")}>
          <MarkdownRenderer
            content={message}
            includeStandard
            includeHeadings
            allowHtml={!isUser}
            components={DEFAULT_MARKDOWN_COMPONENTS}
            streaming={isStreaming}
          />
        </div>
        {isClamped && (
          <button
            type="button"
            onClick={toggle}
            className="text-muted hover:text-foreground cursor-pointer text-xs"
          >
            {t(I18nKey.COMMON$VIEW_MORE)}
          </button>
        )}
        {children}
      </article>
      {isPending && pendingStatus === "error" && (
        <div role="alert" className="text-danger flex gap-3 text-xs">
          {t(I18nKey.CHAT_INTERFACE$MESSAGE_SEND_FAILED)}
          {onRetry && (
            <button type="button" onClick={onRetry} className="cursor-pointer hover:underline">
              {t(I18nKey.CHAT_INTERFACE$MESSAGE_RETRY)}
            </button>
          )}
          {onDismiss && (
            <button type="button" onClick={onDismiss} className="cursor-pointer hover:underline">
              {t(I18nKey.CHAT_INTERFACE$MESSAGE_DISMISS)}
            </button>
          )}
        </div>
      )}
      {isPending && pendingStatus === "sending" && showPendingStatus && (
        <div role="status" className="text-muted flex items-center gap-2 text-xs">
          {pendingLabel ? (
            <>
              <LoadingSpinner size="small" className="size-3.5" outerClassName="size-3.5" />
              {pendingLabel}
            </>
          ) : (
            <TextShimmer>{t(I18nKey.CHAT_INTERFACE$MESSAGE_SENDING)}</TextShimmer>
          )}
          {onStop && (
            <button
              type="button"
              aria-label={t(I18nKey.BUTTON$STOP)}
              onClick={onStop}
              className="hover:text-foreground cursor-pointer"
            >
              <Square aria-hidden size={12} fill="currentColor" />
            </button>
          )}
        </div>
      )}
      {!isPending && !isStreaming && (
        <div className={cn("flex items-center gap-2", hoverRevealActionClassName())}>
          {timestamp && <MessageTimestamp timestamp={timestamp} />}
          <CopyToClipboardButton mode={isCopied ? "copied" : "copy"} onClick={copy} />
        </div>
      )}
    </div>
  );
}
