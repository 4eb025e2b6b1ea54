/**
 * Draws a pulsing outline of the detail page for the time its data is on the way: a header bar
 * with four shapes, then a line and four large blocks in a column as wide as the real content.
 */
const blockClassName = "bg-surface-raised rounded-md";

/** Keeps the places of the page's parts. */
export function AutomationDetailSkeleton() {
  // The column clips what does not fit, and shrink-0 keeps the blocks at full height there instead
  // of letting a short window squeeze them.
  return (
    <div
      aria-busy
      data-testid="automation-detail-skeleton"
      className="flex h-full animate-pulse flex-col motion-reduce:animate-none"
    >
      <div className="border-border-subtle flex items-center gap-3 border-b px-4 py-3 md:px-6">
        <div className={`${blockClassName} h-7 w-48 max-w-1/2`} />
        <div className={`${blockClassName} h-5 w-14 rounded-full`} />
        <div className={`${blockClassName} ms-auto h-5.5 w-10 rounded-full`} />
        <div className={`${blockClassName} size-8`} />
      </div>
      <div className="mx-auto flex w-full max-w-280 flex-col gap-6 overflow-hidden px-4 py-6 md:px-6">
        <div className={`${blockClassName} h-4 w-2/3`} />
        {[0, 1, 2, 3].map((section) => (
          <div key={section} className={`${blockClassName} h-32 shrink-0 rounded-xl`} />
        ))}
      </div>
    </div>
  );
}
