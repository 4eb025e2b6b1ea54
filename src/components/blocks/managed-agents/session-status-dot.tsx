/*
 * Draws a small coloured dot for a session's phase, hidden from screen readers because the text
 * beside it carries the meaning.
 */
import type { SessionPhase } from "#/api/drav/sessions.ts";
import { cn } from "#/utils/cn.ts";

/**
 * The Record type makes a phase without a class a compile error. Only the starting dot moves, and
 * it holds still for users who prefer reduced motion.
 */
const PHASE_CLASS: Record<SessionPhase, string> = {
  ready: "bg-status-success ring-3 ring-status-success/22",
  paused: "bg-warning",
  starting: "bg-primary animate-pulse motion-reduce:animate-none",
  failed: "bg-status-error",
  ended: "bg-muted",
};

/** The text beside it always says the same. */
export function SessionStatusDot({
  phase,
  className,
}: {
  phase: SessionPhase;
  className?: string;
}) {
  return (
    <span
      aria-hidden
      data-phase={phase}
      className={cn(
        "size-2 shrink-0 rounded-full forced-color-adjust-none",
        PHASE_CLASS[phase],
        className,
      )}
    />
  );
}
