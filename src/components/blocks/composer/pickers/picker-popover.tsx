import { Popover } from "@base-ui/react/popover";
import type { ReactNode } from "react";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import { useEscapeBoundary } from "#/hooks/use-close-on-escape.ts";
import { ComboboxCaret } from "#/ui/combobox-caret.tsx";
import { dropdownListClassName } from "#/utils/classes/dropdown-classes.ts";
import { formControlMutedHoverClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { moveThroughRows } from "./move-through-rows.ts";
import { useOpenInConversation } from "./use-open-in-conversation.ts";

export const pickerPopupClassName = cn(
  dropdownListClassName,
  "border-border-subtle bg-tertiary text-foreground max-h-[min(60vh,var(--available-height))] max-w-(--available-width) overflow-y-auto rounded-md border p-1 shadow-lg outline-none",
);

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
  tooltip?: string;
  label?: string;
  warning?: ReactNode;
  isBusy?: boolean;
  /** Of what opens. */
  className?: string;
  children: (onClose: () => void) => ReactNode;
}) {
  const portalProps = useAppearancePortalProps();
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
      <Popover.Portal {...portalProps}>
        <Popover.Positioner
          positionMethod="fixed"
          side="top"
          align="start"
          sideOffset={8}
          collisionPadding={8}
          className="z-50"
        >
          <Popover.Popup
            aria-label={label}
            onKeyDown={moveThroughRows}
            className={cn(pickerPopupClassName, "w-64", className)}
          >
            {children(() => setIsOpen(false))}
          </Popover.Popup>
        </Popover.Positioner>
      </Popover.Portal>
    </Popover.Root>
  );
}
