import { type ReactNode, useEffect, useRef } from "react";
import { focusFirstTabbable } from "#/components/shared/modals/tabbable-elements.ts";
import { cn } from "#/utils/cn.ts";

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
    if (isActive && !wasActive.current && ref.current) focusFirstTabbable(ref.current);
    wasActive.current = isActive;
  }, [isActive]);

  return (
    <div
      ref={ref}
      data-testid={`onboarding-slide-${index}`}
      data-active={isActive}
      inert={!isActive}
      aria-hidden={!isActive}
      style={{ transform: isActive ? "none" : `translateX(${(index - currentIndex) * 100}%)` }}
      className={cn(
        "transition-transform duration-300 ease-out motion-reduce:transition-none",
        // Only the shown step gives the dialog its height.
        isActive ? "relative" : "pointer-events-none absolute inset-0 overflow-hidden",
      )}
    >
      {children}
    </div>
  );
}
