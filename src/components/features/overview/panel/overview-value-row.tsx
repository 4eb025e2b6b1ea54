import type { ReactNode } from "react";
import { cn } from "#/utils/cn.ts";

const rowClassName =
  "flex h-8 w-full min-w-0 items-center gap-2 rounded-md px-2 text-start text-sm";
const actionClassName = "hover:bg-interactive-hover cursor-pointer";

type OverviewValueRowProps = {
  icon: ReactNode;
  label: string;
  value?: string;
  /** What the pointer is told in place of the label. */
  title?: string;
  /** Opened in a new tab. */
  href?: string;
  /** Counts only without an address; a row that has neither just tells something. */
  onClick?: () => void;
};

/** One line of what the overview tells. */
export function OverviewValueRow({
  icon,
  label,
  value,
  title = label,
  href,
  onClick,
}: OverviewValueRowProps) {
  const content = (
    <>
      <span aria-hidden className="text-muted flex size-4 shrink-0 items-center justify-center">
        {icon}
      </span>
      <span className="shrink truncate">{label}</span>
      {value !== undefined && (
        <span title={value} className="text-muted ms-auto max-w-3/5 shrink-0 truncate">
          {value}
        </span>
      )}
    </>
  );
  if (href) {
    return (
      <a
        href={href}
        target="_blank"
        rel="noopener noreferrer"
        title={title}
        className={cn(rowClassName, actionClassName)}
      >
        {content}
      </a>
    );
  }
  if (!onClick) {
    return (
      <div title={title} className={rowClassName}>
        {content}
      </div>
    );
  }
  return (
    <button
      type="button"
      title={title}
      onClick={onClick}
      className={cn(rowClassName, actionClassName)}
    >
      {content}
    </button>
  );
}
