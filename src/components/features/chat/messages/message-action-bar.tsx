/*
 * Draws the given actions, followed by a copy button, in a bar over a message. The bar is in the
 * page all the time, but invisible and closed to the pointer until an ancestor marked as
 * group/message has data-active.
 */
import type { ReactNode } from "react";
import { CopyToClipboardButton } from "#/components/shared/buttons/copy-to-clipboard-button.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { useCopyToClipboard } from "#/hooks/page/use-copy-to-clipboard.ts";
import { cn } from "#/utils/cn.ts";

/**
 * The tooltip also names the button for screen readers. Without one the name comes from the
 * position, so the first action is called "Action 1".
 */
export type ChatMessageAction = { icon: ReactNode; onClick: () => void; tooltip?: string };

/** What can be done with a message, at its corner. */
export function MessageActionBar({
  message,
  actions,
  className,
}: {
  message: string;
  actions: readonly ChatMessageAction[];
  /**
   * Settles the height at which the bar stands, as the bar itself only fixes its distance from the
   * right.
   */
  className: string;
}) {
  const { isCopied, copy } = useCopyToClipboard(message);
  return (
    <div
      className={cn(
        "border-border bg-surface text-muted pointer-events-none absolute right-2 z-10 flex items-center rounded-md border opacity-0 transition-opacity group-data-active/message:pointer-events-auto group-data-active/message:opacity-100 motion-reduce:transition-none",
        className,
      )}
    >
      {actions.map(({ icon, onClick, tooltip }, index) => (
        <StyledTooltip key={index} content={tooltip} isDisabled={!tooltip} placement="top">
          <button
            type="button"
            aria-label={tooltip ?? `Action ${index + 1}`}
            onClick={onClick}
            className="hover:text-foreground cursor-pointer p-1"
          >
            {icon}
          </button>
        </StyledTooltip>
      ))}
      <CopyToClipboardButton
        mode={isCopied ? "copied" : "copy"}
        isDisabled={isCopied}
        onClick={copy}
      />
    </div>
  );
}
