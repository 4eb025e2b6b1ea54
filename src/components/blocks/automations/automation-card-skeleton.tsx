/*
 * Draws a pulsing, empty outline of an automation card on the surface class that extension module
 * cards use. It has no props or state: fixed blocks stand for a title with an icon, a line of
 * text, two pills, three chips and a full-width bar. It is hidden from assistive technology, so
 * whoever renders it must announce the loading elsewhere.
 */
import { extensionModuleCardSurfaceClassName } from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";

const blockClassName = "bg-surface-raised rounded-md";

/** Keeps the place of an automation's card. */
export function AutomationCardSkeleton() {
  return (
    <div
      aria-hidden
      data-testid="automation-card-skeleton"
      className={cn(
        extensionModuleCardSurfaceClassName,
        "flex animate-pulse flex-col gap-3 p-4 motion-reduce:animate-none",
      )}
    >
      <div className="flex justify-between">
        <div className={cn(blockClassName, "h-5 w-1/2")} />
        <div className={cn(blockClassName, "size-5")} />
      </div>
      <div className={cn(blockClassName, "h-4 w-4/5")} />
      <div className="flex gap-2">
        {[0, 1].map((pill) => (
          <div key={pill} className={cn(blockClassName, "h-5 w-24 rounded-full")} />
        ))}
      </div>
      <div className="flex gap-2">
        {[0, 1, 2].map((chip) => (
          <div key={chip} className={cn(blockClassName, "h-4 w-14")} />
        ))}
      </div>
      <div className={cn(blockClassName, "h-8 w-full")} />
    </div>
  );
}
