/*
 * A button with a name that shows or hides its children below. Whether it is open is kept by
 * `useExpansionState` under the caller's key, not here, and the children are mounted only while it
 * is open.
 */
import { ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "#/utils/cn.ts";
import { useExpansionState } from "../steps/expansion.ts";

/** A name in a list, which opens to show what stands behind it. */
export function NamedDetails({
  name,
  label,
  expansionKey,
  children,
}: {
  name: string;
  /**
   * Replaces the visible name for screen readers. Without it they read the name itself.
   */
  label?: string;
  expansionKey: string | null;
  children: ReactNode;
}) {
  const { isOpen, toggle } = useExpansionState(expansionKey);
  return (
    <div>
      <button
        type="button"
        aria-label={label}
        aria-expanded={isOpen}
        onClick={toggle}
        className="text-text-secondary hover:text-foreground flex cursor-pointer items-center gap-1.5 py-0.5 text-start"
      >
        <ChevronRight
          aria-hidden
          size={14}
          className={cn("shrink-0", isOpen ? "rotate-90" : "rtl:rotate-180")}
        />
        {name}
      </button>
      {isOpen && children && (
        <div className="border-border-subtle ms-1.5 border-s ps-4">{children}</div>
      )}
    </div>
  );
}
