/*
 * Lays out files as a bordered, scrolling list whose rows can be opened and closed. A row holds no
 * state: its parent passes isOpen and answers onToggle. The name's button spreads an invisible
 * layer over the row, which is how a press beside the name still counts.
 */
import type { ReactNode } from "react";
import { cn } from "#/utils/cn.ts";
import { dropDirectionMarks } from "#/utils/data/drop-direction-marks.ts";

export function FileList({ children }: { children: ReactNode }) {
  return (
    <ul className="border-border-subtle bg-base-secondary divide-border-subtle custom-scrollbar max-h-96 divide-y overflow-y-auto rounded-xl border">
      {children}
    </ul>
  );
}

type FileRowProps = {
  name: string;
  isOpen: boolean;
  onToggle: () => void;
  /** Under the name. */
  details: ReactNode;
  /** Buttons at the end. */
  children?: ReactNode;
};

/** A press anywhere on it opens or closes the file's preview. */
export function FileRow({ name, isOpen, onToggle, details, children }: FileRowProps) {
  // Else a program could pass for a picture.
  const shownName = dropDirectionMarks(name);
  // The row is relative so that the button's absolute after layer fills it and not some outer box.
  // The children's wrapper is relative too and comes later, so it paints above the layer; without
  // that, their presses would toggle the row. The details have no such wrapper, so a link in them
  // needs its own relative class.
  return (
    <li
      className={cn(
        "hover:bg-interactive-hover-low relative flex items-center gap-2 px-3 py-2 text-sm",
        isOpen && "bg-interactive-hover-low",
      )}
    >
      <div className="flex min-w-0 flex-1 flex-col gap-0.5">
        <button
          type="button"
          aria-expanded={isOpen}
          title={shownName}
          onClick={onToggle}
          className="text-contrast flex max-w-full cursor-pointer text-start after:absolute after:inset-0 after:-outline-offset-2 focus-visible:outline-none focus-visible:after:outline-2"
        >
          <span dir="auto" className="truncate">
            {shownName}
          </span>
        </button>
        <div className="text-muted flex min-w-0 gap-1 text-xs">{details}</div>
      </div>
      {children && <div className="relative flex shrink-0">{children}</div>}
    </li>
  );
}
