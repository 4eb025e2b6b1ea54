/** Stands where a labelled field will be. */
export function InputSkeleton() {
  return (
    <div className="flex flex-col gap-2.5">
      <div className="skeleton h-5 w-[70px]" />
      <div className="skeleton h-10 w-full" />
    </div>
  );
}

/** Stands where a labelled switch will be. */
export function SwitchSkeleton() {
  return (
    <div className="flex items-center gap-2">
      <div className="skeleton-round h-6 w-12" />
      <div className="skeleton h-5 w-[100px]" />
    </div>
  );
}
