import { Popover } from "@base-ui/react/popover";
import type { ReactNode, RefObject } from "react";
import { PopoverSurface } from "#/components/shared/popover-surface.tsx";
import { useEscapeBoundary } from "#/hooks/page/use-close-on-escape.ts";

type HiddenItemsPopoverProps = {
  buttonRef: RefObject<HTMLButtonElement | null>;
  /** The one that the button stands in. */
  dialog: HTMLElement | null;
  label: string;
  testId?: string | undefined;
  onClose: () => void;
  children: ReactNode;
};

export default function HiddenItemsPopover({
  buttonRef,
  dialog,
  label,
  testId,
  onClose,
  children,
}: HiddenItemsPopoverProps) {
  useEscapeBoundary(true);
  return (
    <Popover.Root
      open
      onOpenChange={(_open, { event }) => {
        const isOnButton =
          event.target instanceof Node && buttonRef.current?.contains(event.target);
        // The button closes what it has opened itself.
        if (!isOnButton) onClose();
      }}
    >
      <PopoverSurface
        anchor={buttonRef}
        container={dialog ?? undefined}
        side="bottom"
        align="start"
        gap={4}
        aria-label={label}
        data-testid={testId}
        finalFocus={buttonRef}
        // For React it still stands in the card, which may be a link or a button.
        onClick={(event) => {
          event.preventDefault();
          event.stopPropagation();
        }}
        className="max-w-80 min-w-40 rounded-lg p-3 text-xs"
      >
        {children}
      </PopoverSurface>
    </Popover.Root>
  );
}
