import { ChecklistIcon } from "#/icons/checklist-icon.tsx";

/** Heads the card of a plan or of its tasks. */
export const ChecklistTitle = ({ children }: { children: string }) => (
  <h3 className="border-border text-text-secondary flex items-center gap-2 border-b px-3 py-2 font-medium">
    <ChecklistIcon width={16} height={16} aria-hidden />
    {children}
  </h3>
);
