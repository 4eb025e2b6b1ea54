import { CircleAlert } from "lucide-react";
import { useTranslation } from "react-i18next";
import { ConversationStatusIndicator } from "#/components/blocks/conversations/conversation-status-indicator.tsx";
import type { ConversationStatus } from "#/components/blocks/conversations/conversation-status-mark.ts";
import { ConversationTitleText } from "#/components/blocks/conversations/conversation-title-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { splitBranchTitle } from "#/utils/conversations/branch-title.ts";
import { isExecutionFailed } from "#/utils/conversations/execution-status.ts";
import { MetadataChip } from "./metadata-chip.tsx";

function ErrorBadge() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <MetadataChip
      icon={<CircleAlert aria-hidden />}
      label={t(I18nKey.AGENT_STATUS$ERROR_OCCURRED)}
      className="bg-danger-soft text-danger-soft-foreground shrink-0"
    />
  );
}

/** For those who can't see the mark. */
function ErrorWords() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return <span className="sr-only">{t(I18nKey.AGENT_STATUS$ERROR_OCCURRED)}</span>;
}

type ConversationCardTitleLineProps = {
  title: string;
  titlePending: boolean;
  hasIndicator: boolean;
  status: ConversationStatus;
  time: string | null;
  /** The time gives its place to the buttons, which lie over the end of the line. */
  timeSlotClassName: string;
  timeClassName: string;
};

export function ConversationCardTitleLine({
  title,
  titlePending,
  hasIndicator,
  status,
  time,
  timeSlotClassName,
  timeClassName,
}: ConversationCardTitleLineProps) {
  const { executionStatus, sandboxStatus, isArchived } = status;
  const { original, marks } = splitBranchTitle(title);
  const hasSandboxError = sandboxStatus === "ERROR";
  return (
    <div className="flex h-5 min-w-0 items-center gap-2">
      {hasIndicator && <ConversationStatusIndicator {...status} />}
      {/* The inner box is as wide as its text, so that a title that runs from right to left also
          begins, and is not cut, where all others do. */}
      <span className={cn("flex min-w-0 flex-1", isArchived && "opacity-60")}>
        <span dir="auto" className="flex min-w-0">
          <span className="truncate">
            <ConversationTitleText title={original} pending={titlePending} />
          </span>
          {/* Cut off with the rest, it would leave a branch looking like its original. */}
          {marks && <span className="shrink-0 whitespace-pre">{marks}</span>}
        </span>
      </span>
      {!isArchived && hasSandboxError && <ErrorBadge />}
      {!isArchived && !hasSandboxError && isExecutionFailed(executionStatus) && <ErrorWords />}
      <span className={cn("flex shrink-0 justify-end", timeSlotClassName)}>
        {time && (
          <span className={cn("text-muted text-[11px] tabular-nums", timeClassName)}>{time}</span>
        )}
      </span>
    </div>
  );
}
