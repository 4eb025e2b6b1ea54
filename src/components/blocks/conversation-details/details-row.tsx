/*
 * Provides the foldable row and the small pieces that fill it: chips, titled blocks and boxes of
 * literal text. The row holds no state of its own. The caller passes `isExpanded` and changes it
 * in `onToggle`, so it can keep the open rows wherever it likes.
 */
import { ChevronRight } from "lucide-react";
import { type ReactNode, useId } from "react";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import { cn } from "#/utils/cn.ts";

type DetailsRowProps = {
  title: string;
  badge?: string;
  isExpanded: boolean;
  onToggle: () => void;
  children: ReactNode;
};

/** A line that opens to show what stands behind the name. */
export function DetailsRow({ title, badge, isExpanded, onToggle, children }: DetailsRowProps) {
  // Ties the button to its panel. A folded row has no panel in the document, so `aria-controls` is
  // left out then, as it would point at nothing. Folding also unmounts the children, and state
  // inside them is lost.
  const panelId = useId();
  return (
    <li className="border-border-subtle border-b last:border-b-0">
      <button
        type="button"
        aria-expanded={isExpanded}
        aria-controls={isExpanded ? panelId : undefined}
        onClick={onToggle}
        className="hover:bg-interactive-hover flex w-full cursor-pointer items-center gap-2 rounded-md px-2 py-2.5 text-start text-sm"
      >
        <span dir="auto" className="min-w-0 flex-1 font-semibold wrap-anywhere">
          <RevealedText>{title}</RevealedText>
        </span>
        {badge && <DetailsChip>{badge}</DetailsChip>}
        <ChevronRight
          aria-hidden
          className={cn("text-muted size-4 shrink-0 rtl:rotate-180", isExpanded && "rotate-90!")}
        />
      </button>
      {isExpanded && (
        <div id={panelId} className="flex flex-col gap-3 px-2 pt-1 pb-4 text-sm">
          {children}
        </div>
      )}
    </li>
  );
}

export function DetailsChip({ children }: { children: ReactNode }) {
  return (
    <span className="bg-surface-raised text-muted max-w-full rounded-full px-2 py-0.5 text-xs wrap-anywhere">
      {children}
    </span>
  );
}

export function DetailsBlock({ title, children }: { title: string; children: ReactNode }) {
  return (
    <div className="flex flex-col gap-1.5">
      <h4 className="text-muted text-xs font-medium">{title}</h4>
      {children}
    </div>
  );
}

/** A text as it stands in its file, with nothing hidden: the file may come from anybody. */
export function DetailsText({ children }: { children: string }) {
  // Line breaks are kept and long lines wrap. The height is capped, so a long text scrolls within
  // its own box instead of pushing the following rows far down.
  return (
    <pre
      // Long ones scroll, which the keyboard must be able to do, too.
      tabIndex={0}
      className="bg-surface-deep max-h-80 overflow-auto rounded-md p-3 font-mono text-xs leading-relaxed wrap-anywhere whitespace-pre-wrap"
    >
      <RevealedText>{children}</RevealedText>
    </pre>
  );
}
