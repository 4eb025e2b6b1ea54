import type { ReactNode } from "react";
import { ChecklistIcon } from "#/icons/checklist-icon.tsx";

/** Heads the card of a plan or of its tasks. */
export const ChecklistTitle = ({ children, action }: { children: string; action?: ReactNode }) => (
  <div className="border-border flex items-center justify-between gap-2 border-b px-3 py-2">
    <h2 className="text-text-secondary flex items-center gap-2 font-medium">
      <ChecklistIcon width={16} height={16} aria-hidden />
      {children}
    </h2>
    {action}
  </div>
);
