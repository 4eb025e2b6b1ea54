/** How many items the section behind a heading holds. */
export function StatusBadge({ count }: { count: number }) {
  return (
    <span className="bg-surface-raised text-foreground ms-2 inline-flex items-center justify-center rounded-full px-2 py-0.5 text-xs">
      {count}
    </span>
  );
}
