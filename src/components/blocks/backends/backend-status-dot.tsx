/*
 * Turns the connection state of a backend into a coloured dot whose label is read out and shown as
 * a tooltip.
 */
import { cn } from "#/utils/cn.ts";

/**
 * Keyed by status, which also ends up in data-status. "unwatched" has no label, so its dot gets
 * neither a tooltip nor an accessible name.
 */
const LOOKS = {
  unavailable: { label: "No Backend Available", className: "bg-text-tertiary" },
  connected: { label: "Connected", className: "bg-status-success" },
  disconnected: { label: "Disconnected", className: "bg-status-error" },
  unwatched: { label: undefined, className: "bg-text-tertiary" },
  checking: { label: "Checking connection", className: "bg-interactive-selected" },
};

type BackendStatusDotProps = {
  /** "unavailable" when there is no backend at all; null until the first answer; absent while nobody asks. */
  isConnected?: boolean | "unavailable" | null;
  className?: string;
};

/**
 * Compares strictly, because "unavailable" is a truthy string and null and undefined mean
 * different things: undefined gives "unwatched", while null falls through to "checking".
 */
function getStatus(isConnected: BackendStatusDotProps["isConnected"]): keyof typeof LOOKS {
  if (isConnected === "unavailable") return "unavailable";
  if (isConnected === undefined) return "unwatched";
  if (isConnected === true) return "connected";
  return isConnected === false ? "disconnected" : "checking";
}

/** Whether a backend can be reached. */
export function BackendStatusDot({ isConnected, className }: BackendStatusDotProps) {
  const status = getStatus(isConnected);
  const look = LOOKS[status];
  return (
    <span
      role="status"
      data-testid="backend-status-dot"
      data-status={status}
      title={look.label}
      aria-label={look.label}
      className={cn(
        "inline-block size-2 shrink-0 rounded-full forced-color-adjust-none",
        look.className,
        className,
      )}
    />
  );
}
