import { type ReactNode, useEffect, useRef } from "react";
import { giveFocus } from "#/components/shared/modals/pass-focus.ts";
import { getTabbableElements } from "#/components/shared/modals/tabbable-elements.ts";
import { cn } from "#/utils/cn.ts";

/** Where something is left to type, such as a key from the clipboard. Never on the way back. */
function focusOpenField(step: HTMLElement): void {
  const fields = getTabbableElements(step).filter((element) => element instanceof HTMLInputElement);
  const field = fields.find(({ value }) => value === "") ?? fields[0];
  giveFocus(field ?? step);
}

/**
 * One step on the rail of all steps. It stays there while another one is shown, with what the user has
 * typed, and loads its data before its turn comes.
 */
export function Slide({
  index,
  currentIndex,
  children,
}: {
  index: number;
  currentIndex: number;
  children: ReactNode;
}) {
  const ref = useRef<HTMLDivElement>(null);
  const isActive = index === currentIndex;
  const wasActive = useRef(isActive);

  useEffect(() => {
    // The button that led here is on a hidden slide now, and the keyboard with it.
    if (isActive && !wasActive.current && ref.current) focusOpenField(ref.current);
    wasActive.current = isActive;
  }, [isActive]);

  return (
    <div
      ref={ref}
      data-testid={`onboarding-slide-${index}`}
      data-active={isActive}
      inert={!isActive}
      aria-hidden={!isActive}
      tabIndex={-1}
      style={{ transform: isActive ? "none" : `translateX(${(index - currentIndex) * 100}%)` }}
      className={cn(
        "transition-transform duration-300 ease-out outline-none motion-reduce:transition-none",
        // Only the shown step gives the dialog its height.
        isActive ? "relative" : "pointer-events-none absolute inset-0 overflow-hidden",
      )}
    >
      {children}
    </div>
  );
}
