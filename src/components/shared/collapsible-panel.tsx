import type { ReactNode } from "react";
import { cn } from "#/utils/cn.ts";

type CollapsiblePanelProps = {
  isOpen: boolean;
  /** Its test id, too, and for the button that opens it. */
  id: string;
  /** The id of what names it, where it is a region of its own. */
  labelledBy?: string;
  children: ReactNode;
};

/** Keeps its content while it is closed, out of everybody's reach. */
export function CollapsiblePanel({ isOpen, id, labelledBy, children }: CollapsiblePanelProps) {
  return (
    <div
      id={id}
      data-testid={id}
      role={labelledBy && "region"}
      aria-labelledby={labelledBy}
      inert={!isOpen}
      className={cn(
        "grid transition-[grid-template-rows,opacity] duration-200 ease-out motion-reduce:transition-none",
        isOpen ? "grid-rows-[1fr]" : "grid-rows-[0fr] opacity-0",
      )}
    >
      {/* Not at the sides, where it would cut off the focus rings. */}
      <div className="min-h-0 min-w-0 overflow-y-clip">{children}</div>
    </div>
  );
}
