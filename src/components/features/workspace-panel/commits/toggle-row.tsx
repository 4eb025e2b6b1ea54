import { ChevronDown, ChevronRight } from "lucide-react";
import type { ReactNode } from "react";

type ToggleRowProps = {
  isExpanded: boolean;
  /** The id of what it unfolds. */
  controls: string;
  onToggle: () => void;
  /** Its short name in the first column. */
  sha: string;
  children: ReactNode;
};

/** The line of a commit, or of what is not committed yet. */
export function ToggleRow({ isExpanded, controls, onToggle, sha, children }: ToggleRowProps) {
  const Chevron = isExpanded ? ChevronDown : ChevronRight;
  return (
    <button
      type="button"
      aria-expanded={isExpanded}
      aria-controls={controls}
      onClick={onToggle}
      className="hover:bg-interactive-hover-low flex h-10 w-full cursor-pointer items-center gap-3 px-3 text-start text-sm -outline-offset-2"
    >
      <span className="text-muted w-16 shrink-0 truncate font-mono text-xs">{sha}</span>
      {children}
      <Chevron className="text-muted size-4 shrink-0 rtl:-scale-x-100" aria-hidden />
    </button>
  );
}
