import type { ReactNode } from "react";
import { cn } from "#/utils/cn.ts";

/** An error where it happened. Screen readers announce it when it appears. */
export function ErrorAlert({
  children,
  testId,
  className,
}: {
  children: ReactNode;
  testId?: string;
  className?: string;
}) {
  return (
    <div
      role="alert"
      data-testid={testId}
      className={cn(
        "border-danger/40 bg-danger-soft text-danger-soft-foreground dark:border-status-error/40 dark:bg-status-error/10 dark:text-status-error rounded-md border p-3 text-sm wrap-break-word whitespace-pre-wrap",
        className,
      )}
    >
      {children}
    </div>
  );
}
