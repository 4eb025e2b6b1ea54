import { ExternalLink } from "lucide-react";
import type { ReactNode } from "react";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import { formControlMutedPillClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

const pillClassName = cn(formControlMutedPillClassName, "group max-w-64 shrink-0 py-0.5");

type GitPillProps = {
  icon: ReactNode;
  label: string;
  /** What the pointer is told in place of the label. */
  title?: string | undefined;
  /** Opened in a new tab. */
  href?: string | undefined;
  /** Counts only without an address; a pill that has neither just tells something. */
  onClick?: (() => void) | undefined;
  disabled?: boolean;
  testId: string;
};

/** A word on where a conversation works, with the way to its page at the git host. */
export function GitPill({
  icon,
  label,
  title = label,
  href,
  onClick,
  disabled,
  testId,
}: GitPillProps) {
  const content = (
    <>
      <span className="flex size-4 shrink-0 items-center justify-center">{icon}</span>
      <span className="truncate">
        <RevealedText>{label}</RevealedText>
      </span>
    </>
  );
  if (href) {
    return (
      <a
        data-testid={testId}
        href={href}
        target="_blank"
        rel="noopener noreferrer"
        title={title}
        className={pillClassName}
      >
        {content}
        <ExternalLink
          size={12}
          aria-hidden
          className="hidden shrink-0 group-hover:block group-focus-visible:block"
        />
      </a>
    );
  }
  if (!onClick) {
    return (
      <span data-testid={testId} title={title} className={cn(pillClassName, "cursor-default")}>
        {content}
      </span>
    );
  }
  return (
    <button
      type="button"
      data-testid={testId}
      title={title}
      onClick={onClick}
      disabled={disabled}
      className={cn(pillClassName, "disabled:cursor-not-allowed disabled:opacity-60")}
    >
      {content}
    </button>
  );
}
