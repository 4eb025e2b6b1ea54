const blockClassName = "bg-surface-raised rounded-md";

/** Keeps the places of the page's parts. */
export function GitSyncSkeleton() {
  return (
    <div
      aria-busy
      data-testid="git-sync-skeleton"
      className="mx-auto flex w-full max-w-220 animate-pulse flex-col gap-6 px-4 py-6 motion-reduce:animate-none md:px-6"
    >
      <div className={`${blockClassName} h-8 w-28`} />
      <div className="flex flex-col gap-2">
        <div className={`${blockClassName} h-6 w-32`} />
        <div className={`${blockClassName} h-4 w-2/3`} />
      </div>
      <div className={`${blockClassName} h-64 rounded-xl`} />
      <div className={`${blockClassName} h-96 rounded-xl`} />
    </div>
  );
}
