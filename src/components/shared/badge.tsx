/*
 * Draws a span as a small pill; other span attributes pass through, and the caller's classes come
 * last.
 */
import type { ComponentProps } from "react";
import { cn } from "#/utils/cn.ts";

/** A short label beside a name. */
export function BrandBadge({ className, ...attributes }: ComponentProps<"span">) {
  return (
    <span
      {...attributes}
      className={cn(
        "bg-primary text-on-accent rounded-full p-1 text-sm leading-4 font-semibold tracking-tighter",
        className,
      )}
    />
  );
}
