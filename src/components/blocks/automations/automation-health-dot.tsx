import { Check } from "lucide-react";
import type { AutomationRunHealth } from "#/utils/automations/run-labels.ts";
import { cn } from "#/utils/cn.ts";

const DOT_CLASSES: Record<Exclude<AutomationRunHealth, "success">, string> = {
  failed: "bg-status-error",
  warning: "bg-warning",
  in_progress: "bg-status-success animate-pulse motion-reduce:animate-none",
  none: "bg-muted",
  unknown: "bg-muted",
};

/** Needs a text beside it that says the same. */
export function AutomationHealthDot({ health }: { health: AutomationRunHealth }) {
  if (health === "success") {
    return <Check className="text-status-success size-3 shrink-0" strokeWidth={3} aria-hidden />;
  }
  // As wide as the check mark, so that the names beside them stand below one another.
  return (
    <span aria-hidden className="flex size-3 shrink-0 items-center justify-center">
      <span className={cn("size-2 rounded-full", DOT_CLASSES[health])} />
    </span>
  );
}
