import type { ReactNode } from "react";
import { cn } from "#/utils/cn.ts";

type ConversationTabEmptyStateProps = {
  icon: ReactNode;
  /** What the user can do about it. */
  action?: ReactNode;
  className?: string;
  children: ReactNode;
};

/** What a tab shows while it has nothing to show. */
export function ConversationTabEmptyState({
  icon,
  action,
  className,
  children,
}: ConversationTabEmptyStateProps) {
  return (
    <div
      className={cn(
        "text-muted flex h-full flex-col items-center justify-center gap-4 p-4 text-center text-sm",
        className,
      )}
    >
      <span aria-hidden className="[&>svg]:size-10">
        {icon}
      </span>
      <p className="max-w-sm">{children}</p>
      {action}
    </div>
  );
}
