/*
 * Draws a spinning arc in a box of the same size, since the arc is positioned absolutely and takes
 * up no room itself.
 */
import { SvgLoadingOuter } from "#/icons/loading-outer.tsx";
import { cn } from "#/utils/cn.ts";

export function LoadingSpinner({
  size,
  className,
  outerClassName,
}: {
  /**
   * Left out, it counts as large.
   */
  size?: "small" | "large";
  className?: string;
  /** For the arc itself. */
  outerClassName?: string;
}) {
  const sizeClassName = size === "small" ? "h-6.25 w-6.25" : "h-12.5 w-12.5";
  return (
    <div data-testid="loading-spinner" className={cn("relative", sizeClassName, className)}>
      <SvgLoadingOuter
        className={cn("absolute animate-spin", sizeClassName, outerClassName)}
        aria-hidden
      />
    </div>
  );
}
