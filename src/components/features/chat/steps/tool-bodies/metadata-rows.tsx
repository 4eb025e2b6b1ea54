/*
 * Lays out labels and their values as a two-column description list.
 */
import type { ReactNode } from "react";

/** Rows without a value are left out. */
export function MetadataRows({ rows }: { rows: { label: string; value: ReactNode }[] }) {
  // A value of 0 or "" is left out too. Labels serve as keys and must differ within one list.
  return (
    <dl className="grid grid-cols-[auto_1fr] gap-x-2 gap-y-1 text-xs empty:hidden">
      {rows
        .filter(({ value }) => Boolean(value))
        .map(({ label, value }) => (
          <div key={label} className="contents">
            <dt className="text-muted">{label}</dt>
            <dd className="min-w-0 font-mono break-all">{value}</dd>
          </div>
        ))}
    </dl>
  );
}
