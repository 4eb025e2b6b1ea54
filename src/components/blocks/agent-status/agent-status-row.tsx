/*
 * Shows what the agent is doing as a short label and a mark, which is a stop button while it runs
 * and a resume button when it is stopped. useAgentStatus supplies the kind, and from it follow the
 * mark, the label and the fading of an idle status. The row also plays a part beyond its own
 * display: it feeds the state to the notification sound and tells the conversation store whether
 * the agent is starting.
 */
import { type ReactNode, use, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { SvgClock } from "#/icons/clock.tsx";
import { SvgExclamationCircle } from "#/icons/exclamation-circle.tsx";
import { SvgUCheckCircle } from "#/icons/u-check-circle.tsx";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { cn } from "#/utils/cn.ts";
import { CompactAgentStatusContext } from "./compact-agent-status-context.ts";
import { ResumeAgentButton } from "./resume-agent-button.tsx";
import { StopButton } from "./stop-button.tsx";
import { type AgentStatusKind, useAgentStatus } from "./use-agent-status.ts";
import { useNotificationSound } from "./use-notification-sound.ts";

const FADE_AFTER_MS = 1000;
/**
 * The 500 ms after the fade begins match the duration-500 class of the row. Change them together,
 * or the row vanishes midway or lingers unseen.
 */
const HIDE_AFTER_MS = 1500;

/** An agent that has nothing to do says so for a moment, then its status makes room. */
function useFadeWhenIdle(isIdle: boolean): "shown" | "fading" | "hidden" {
  const [phase, setPhase] = useState<"shown" | "fading" | "hidden">("shown");
  useEffect(() => {
    if (!isIdle) return;
    const timers = [
      setTimeout(() => setPhase("fading"), FADE_AFTER_MS),
      setTimeout(() => setPhase("hidden"), HIDE_AFTER_MS),
    ];
    // Runs when the agent gets busy again or the row goes away. Work that resumes after 700 ms
    // cancels both timers, and the reset lets the next idle spell begin with "shown".
    return () => {
      timers.forEach(clearTimeout);
      setPhase("shown");
    };
  }, [isIdle]);
  // Overrides a leftover "hidden" in the very render in which the agent stops being idle, before
  // the cleanup has reset it.
  return isIdle ? phase : "shown";
}

/** Without its words where its container is narrow. */
export function AgentStatusRow({
  handleStop,
  handleResumeAgent,
  disabled = false,
  isPausing = false,
}: {
  handleStop: () => void;
  handleResumeAgent: () => void;
  disabled?: boolean;
  isPausing?: boolean;
}) {
  const { t } = useTranslation("velquin");
  const { kind, labelKey, isStarting, curAgentState } = useAgentStatus(isPausing);
  const phase = useFadeWhenIdle(kind === "idle");
  useNotificationSound(curAgentState);

  // Read without subscribing, since only the setter is needed and the row shouldn't render on each
  // change of the store.
  const { setShouldShownAgentLoading } = useConversationStore.getState();
  useEffect(() => {
    setShouldShownAgentLoading(isStarting);
    // Clears the flag on unmount as well, so that no loading state outlives the row.
    return () => setShouldShownAgentLoading(false);
  }, [isStarting, setShouldShownAgentLoading]);

  const isTextAbove = use(CompactAgentStatusContext);
  // Stands after all hooks, which must run in each render. A hidden row thus still reports its
  // state and can come back.
  if (phase === "hidden") return null;

  const label = t(labelKey);
  // Only a working agent has its words above. The other kinds keep their label even there.
  const isLabelHidden = isTextAbove && (kind === "busy" || kind === "running");
  // The Record type demands a mark for each kind, so a new kind fails to compile until it has one.
  const marks: Record<AgentStatusKind, ReactNode> = {
    busy: <LoadingSpinner size="small" className="text-warning size-5" outerClassName="size-5" />,
    running: <StopButton handleStop={handleStop} />,
    stopped: <ResumeAgentButton onAgentResumed={handleResumeAgent} disabled={disabled} />,
    error: <SvgExclamationCircle aria-hidden className="text-status-error size-5" />,
    idle: <SvgUCheckCircle aria-hidden className="text-status-success size-5" />,
    waiting: <SvgClock aria-hidden className="text-muted size-5" />,
  };
  return (
    <div
      data-testid="agent-status"
      data-status={kind}
      className={cn(
        "flex min-w-0 items-center gap-1.5 transition-opacity duration-500",
        phase === "fading" && "opacity-0",
      )}
    >
      <span
        role="status"
        title={label}
        className={cn(
          "text-muted truncate text-xs @max-[11rem]:sr-only",
          isLabelHidden && "sr-only",
        )}
      >
        {/* What stands above is read out there. */}
        {!isLabelHidden && label}
      </span>
      <span className="flex shrink-0" title={label}>
        {marks[kind]}
      </span>
    </div>
  );
}
