import type { ReactNode } from "react";
import { cn } from "#/utils/cn.ts";

type TabButtonProps = {
  isActive: boolean;
  children: ReactNode;
  onClick: () => void;
  className?: string;
  disabled?: boolean;
  /** By which its panel names it. */
  id?: string;
  panelId?: string;
};

/** One tab of a row. The caller draws the tab list around it, and the panel. */
export function TabButton({
  isActive,
  children,
  onClick,
  className,
  disabled = false,
  id,
  panelId,
}: TabButtonProps) {
  return (
    <button
      type="button"
      role="tab"
      id={id}
      data-testid={id}
      aria-controls={panelId}
      aria-selected={isActive}
      disabled={disabled}
      onClick={onClick}
      className={cn(
        "border-b-2 px-4 py-2 font-normal transition-colors disabled:cursor-not-allowed disabled:opacity-50 motion-reduce:transition-none",
        isActive
          ? "border-foreground text-foreground"
          : "text-muted hover:text-foreground border-transparent",
        className,
      )}
    >
      {children}
    </button>
  );
}
