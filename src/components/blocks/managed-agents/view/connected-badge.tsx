/*
 * Wraps its children in a small pill with the success colours, which never shrinks in a flex row.
 */
import type { ReactNode } from "react";
import { statusToneBadgeClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";

export function ConnectedBadge({ children }: { children: ReactNode }) {
  return (
    <span
      className={cn(statusToneBadgeClassName.success, "shrink-0 rounded-full px-2 py-0.5 text-xs")}
    >
      {children}
    </span>
  );
}
