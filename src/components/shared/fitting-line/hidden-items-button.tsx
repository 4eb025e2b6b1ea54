import { lazy, type ReactNode, Suspense, useRef, useState } from "react";
import { cn } from "#/utils/cn.ts";

const HiddenItemsPopover = lazy(() => import("./hidden-items-popover.tsx"));

type HiddenItemsButtonProps = {
  count: number;
  /** Says in words what the number stands for. */
  label: string;
  className?: string;
  testId?: string;
  tabIndex?: number;
  /** The items, for the popover that the button opens. */
  children: ReactNode;
};

/** Ends a line that has no room for all of its items. It may stand in a card that is a link or a button. */
export function HiddenItemsButton({
  count,
  label,
  className,
  testId,
  tabIndex,
  children,
}: HiddenItemsButtonProps) {
  const [isOpen, setIsOpen] = useState(false);
  const [dialog, setDialog] = useState<HTMLElement | null>(null);
  const buttonRef = useRef<HTMLButtonElement>(null);
  return (
    <>
      <button
        ref={buttonRef}
        type="button"
        tabIndex={tabIndex}
        dir="ltr"
        data-testid={testId}
        aria-label={label}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={(event) => {
          event.preventDefault();
          event.stopPropagation();
          setDialog(event.currentTarget.closest<HTMLElement>("[role=dialog]"));
          setIsOpen(!isOpen);
        }}
        className={cn(
          className,
          "hover:bg-interactive-hover hover:text-contrast focus-visible:outline-focus pointer-events-auto relative shrink-0 cursor-pointer tabular-nums focus-visible:outline-2",
          // Fingers and trembling hands get more to hit than the eye sees.
          "after:absolute after:-inset-1",
        )}
      >
        +{count}
      </button>
      {isOpen && (
        <Suspense>
          <HiddenItemsPopover
            buttonRef={buttonRef}
            dialog={dialog}
            label={label}
            testId={testId && `${testId}-popover`}
            onClose={() => setIsOpen(false)}
          >
            {children}
          </HiddenItemsPopover>
        </Suspense>
      )}
    </>
  );
}
