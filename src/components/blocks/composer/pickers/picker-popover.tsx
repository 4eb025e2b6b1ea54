/*
 * Provides the button and the popup that the pickers share. The content is a function that
 * receives a way to close, so a row can end the menu once it has made its choice. Keys are handled
 * on the popup as a whole, whatever rows it holds. While busy, the button keeps its focus but
 * opens nothing.
 */
import { Popover } from "@base-ui/react/popover";
import type { ReactNode } from "react";
import { PopoverSurface } from "#/components/shared/popover-surface.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import { useEscapeBoundary } from "#/hooks/page/use-close-on-escape.ts";
import { ComboboxCaret } from "#/ui/combobox-caret.tsx";
import { dropdownListClassName } from "#/utils/classes/dropdown-classes.ts";
import { formControlMutedHoverClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { moveThroughRows } from "./move-through-rows.ts";
import { useOpenInConversation } from "./use-open-in-conversation.ts";

/**
 * At most 60% of the window's height, or the room that the popover finds on its side if that is
 * less; Base UI sets the variable.
 */
export const pickerPopupClassName = cn(
  dropdownListClassName,
  "max-h-[min(60vh,var(--available-height))]",
);

/**
 * The ellipsis comes on top of the length: with 18, a text of 20 characters turns into 19, while
 * one of 18 stays whole.
 */
const cut = (text: string, length: number): string =>
  text.length > length ? `${text.slice(0, length)}…` : text;

/** A button in the row below the composer's text, which tells a choice and opens the others above it. */
export function PickerPopover({
  icon,
  text,
  maxLength,
  tooltip = text,
  label = tooltip,
  warning,
  isBusy = false,
  className,
  children,
}: {
  icon?: ReactNode;
  text: string;
  /** In characters. */
  maxLength: number;
  /**
   * By default the uncut text, so a shortened name can still be read; the label follows it in
   * turn.
   */
  tooltip?: string;
  label?: string;
  warning?: ReactNode;
  isBusy?: boolean;
  /** Of what opens. */
  className?: string;
  children: (onClose: () => void) => ReactNode;
}) {
  // Goes through onOpenChange below, where a request to open while busy counts as closed. This is
  // needed because aria-disabled alone doesn't stop a click.
  const [isOpen, setIsOpen] = useOpenInConversation();
  useEscapeBoundary(isOpen);
  return (
    <Popover.Root open={isOpen} onOpenChange={(isNext) => setIsOpen(isNext && !isBusy)}>
      <StyledTooltip content={tooltip} placement="top" isDisabled={isOpen}>
        <Popover.Trigger
          aria-label={label}
          aria-busy={isBusy}
          // Disabled by the browser, it would lose the focus.
          aria-disabled={isBusy}
          className={cn(
            "text-muted flex h-8 cursor-pointer items-center gap-1.5 rounded-full px-2 text-xs whitespace-nowrap aria-disabled:cursor-progress aria-disabled:opacity-60",
            formControlMutedHoverClassName,
          )}
        >
          {icon}
          <RevealedText>{cut(text, maxLength)}</RevealedText>
          {warning}
          <ComboboxCaret isOpen={isOpen} className="size-3.5" />
        </Popover.Trigger>
      </StyledTooltip>
      <PopoverSurface
        side="top"
        align="start"
        aria-label={label}
        onKeyDown={moveThroughRows}
        className={cn(pickerPopupClassName, "w-64", className)}
      >
        {children(() => setIsOpen(false))}
      </PopoverSurface>
    </Popover.Root>
  );
}
