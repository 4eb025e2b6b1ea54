import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { cn } from "#/utils/cn.ts";

/** What a run is at, or where it failed: one line that shows itself whole when pointed at. */
export function RunPhaseLabel({
  currentPhase,
  wide = false,
}: {
  currentPhase: string | null | undefined;
  wide?: boolean;
}) {
  const phase = currentPhase?.trim();
  if (!phase) return null;
  return (
    <StyledTooltip
      content={<span className="whitespace-pre-wrap">{phase}</span>}
      placement="top"
      tooltipClassName="max-w-80"
    >
      <span
        dir="auto"
        data-testid="run-phase"
        className={cn("text-muted truncate text-xs/5", wide ? "max-w-80" : "max-w-40")}
      >
        {phase}
      </span>
    </StyledTooltip>
  );
}
