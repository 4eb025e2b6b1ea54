import type { ReactNode } from "react";
import { cn } from "#/utils/cn.ts";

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
  const attributes = {
    title,
    className: cn(
      "flex h-8 w-full min-w-0 items-center gap-2 rounded-md px-2 text-start text-sm",
      (href || onClick) && "hover:bg-interactive-hover cursor-pointer",
    ),
  };
  if (href) {
    return (
      <a {...attributes} href={href} target="_blank" rel="noopener noreferrer">
        {content}
      </a>
    );
  }
  if (!onClick) return <div {...attributes}>{content}</div>;
  return (
    <button {...attributes} type="button" onClick={onClick}>
      {content}
    </button>
  );
}
