import { ChevronDown } from "lucide-react";
import { type ReactNode, useId, useState } from "react";
import { cn } from "#/utils/cn.ts";

type ProjectPanelGroupProps = {
  /** Its test id, too. */
  id: string;
  label: string;
  count: number;
  /** Opens it later as well, for a row that the user has gone to. */
  defaultOpen?: boolean;
  /** Something in it waits for the user. */
  emphasized?: boolean;
  children: ReactNode;
};

/** Rows under a heading that folds them. Without any, there is no heading either. */
export function ProjectPanelGroup({
  id,
  label,
  count,
  defaultOpen = true,
  emphasized = false,
  children,
}: ProjectPanelGroupProps) {
  const [isOpen, setIsOpen] = useState(defaultOpen);
  const [wasOpenByDefault, setWasOpenByDefault] = useState(defaultOpen);
  const rowsId = useId();
  if (defaultOpen !== wasOpenByDefault) {
    setWasOpenByDefault(defaultOpen);
    if (defaultOpen) setIsOpen(true);
  }
  if (count === 0) return null;
  return (
    <section aria-label={label} data-testid={`project-group-${id}`} className="flex flex-col gap-1">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={isOpen ? rowsId : undefined}
        onClick={() => setIsOpen(!isOpen)}
        className={cn(
          "hover:text-contrast flex min-h-7 w-full cursor-pointer items-center gap-1 rounded-md px-2 text-start text-xs font-medium pointer-coarse:min-h-11",
          emphasized ? "text-contrast" : "text-muted",
        )}
      >
        <span className="truncate">{label}</span>
        <span className="shrink-0 tabular-nums">· {count}</span>
        <ChevronDown
          className={cn(
            "size-3.5 shrink-0 transition-transform duration-150 motion-reduce:transition-none",
            !isOpen && "-rotate-90 rtl:rotate-90",
          )}
          aria-hidden
        />
      </button>
      {isOpen && <div id={rowsId}>{children}</div>}
    </section>
  );
}
