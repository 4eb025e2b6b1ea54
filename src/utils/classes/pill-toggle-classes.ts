import { cn } from "#/utils/cn.ts";

/** For a pill that is on or off, such as a filter. */
export function pillToggleClassName(isActive: boolean): string {
  return cn(
    "inline-flex items-center gap-2 rounded-full px-3 py-1.5 text-sm whitespace-nowrap transition-colors focus-visible:outline-2 focus-visible:outline-offset-2 focus-visible:outline-focus motion-reduce:transition-none",
    isActive
      ? "bg-contrast text-contrast-foreground"
      : "bg-contrast/5 text-tertiary-light hover:bg-surface-raised hover:text-contrast",
  );
}
