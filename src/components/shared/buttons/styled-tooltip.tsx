/*
 * Gives the shared `Tooltip` its look and its defaults for placement, closing delay and offset.
 * Children that aren't a single React element, such as plain text, are wrapped in a span, so
 * `Tooltip` gets one element in each case.
 */
import { isValidElement } from "react";
import { Tooltip, type TooltipProps } from "#/components/shared/tooltip.tsx";
import { cn } from "#/utils/cn.ts";

/**
 * Leaves out `className`; extra classes come through `tooltipClassName`, after the defaults.
 */
type StyledTooltipProps = Pick<
  TooltipProps,
  | "children"
  | "content"
  | "placement"
  | "showArrow"
  | "delay"
  | "closeDelay"
  | "shouldFlip"
  | "offset"
  | "isOpen"
  | "isDisabled"
> & { tooltipClassName?: string };

/** The tooltip of every screen: small text in inverted colours. */
export function StyledTooltip({
  children,
  tooltipClassName,
  placement = "right",
  closeDelay = 100,
  offset = 7,
  ...props
}: StyledTooltipProps) {
  return (
    <Tooltip
      {...props}
      placement={placement}
      closeDelay={closeDelay}
      offset={offset}
      className={cn(
        "bg-contrast text-contrast-foreground rounded-md px-2 py-1 text-xs font-medium shadow-md",
        tooltipClassName,
      )}
    >
      {isValidElement(children) ? children : <span className="inline-flex">{children}</span>}
    </Tooltip>
  );
}
