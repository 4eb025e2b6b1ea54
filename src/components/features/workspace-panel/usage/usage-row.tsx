/*
 * Lays out a label and its value at opposite ends of a line. It renders a dt and dd pair, so
 * callers must place it inside a dl.
 */
import type { ReactNode } from "react";
import { cn } from "#/utils/cn.ts";

type UsageRowProps = { label: ReactNode; value: string; className?: string };

/** A figure and what it stands for. */
export function UsageRow({ label, value, className }: UsageRowProps) {
  return (
    <div className={cn("flex items-baseline justify-between gap-3 py-1.5", className)}>
      <dt className="min-w-0 wrap-break-word">{label}</dt>
      <dd className="shrink-0 tabular-nums">{value}</dd>
    </div>
  );
}
