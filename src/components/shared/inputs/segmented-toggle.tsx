/*
 * Draws a row of radio buttons whose choice belongs to the caller: a click or an arrow key calls
 * `onChange`, and the look changes once a new `value` comes back. The highlight sits inside the
 * active button, so a new `value` mounts it in another one. A layout effect then measures both
 * buttons' places and starts the slide before the browser paints.
 */
import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from "react";
import { isMotionReduced } from "#/utils/browser/is-motion-reduced.ts";
import { cn } from "#/utils/cn.ts";

type SegmentedToggleProps<Value extends string> = {
  value: Value;
  options: { value: Value; label: ReactNode; icon?: ReactNode }[];
  onChange: (value: Value) => void;
  ariaLabel: string;
  testId?: string;
  className?: string;
  equalWidth?: boolean;
};

/** Lets the highlight begin where the last choice stood. */
function slideFrom(before: DOMRect, highlight: HTMLElement): void {
  const now = highlight.getBoundingClientRect();
  const [x, y] = [before.x - now.x, before.y - now.y];
  // A group that isn't laid out gives zeros throughout, so this also keeps 0 / 0 out of the scale
  // below.
  if ((x === 0 && y === 0) || isMotionReduced()) return;
  // From x 10, width 40 to x 60, width 80 this is translate(-50px, 0px) scaleX(0.5). The left edge
  // stays in place while scaling, as the highlight has its origin at the top left.
  const start = `translate(${x}px, ${y}px) scaleX(${before.width / now.width})`;
  highlight.animate([{ transform: start }, { transform: "none" }], {
    duration: 200,
    easing: "ease-out",
  });
}

/** A few choices side by side, of which one holds. */
export function SegmentedToggle<Value extends string>({
  value,
  options,
  onChange,
  ariaLabel,
  testId,
  className,
  equalWidth = false,
}: SegmentedToggleProps<Value>) {
  const highlightRef = useRef<HTMLSpanElement>(null);
  const lastChosenRef = useRef<Element>(null);
  useLayoutEffect(() => {
    const highlight = highlightRef.current;
    if (!highlight) return;
    if (lastChosenRef.current) {
      slideFrom(lastChosenRef.current.getBoundingClientRect(), highlight);
    }
    // The highlight goes away with the next change, but its button stays and can be measured then.
    lastChosenRef.current = highlight.parentElement;
  }, [value]);

  function moveChoice(event: KeyboardEvent<HTMLElement>): void {
    if (event.altKey || event.ctrlKey || event.metaKey) return;
    const group = event.currentTarget;
    const toRight = getComputedStyle(group).direction === "rtl" ? -1 : 1;
    const steps = { ArrowUp: -1, ArrowDown: 1, ArrowLeft: -toRight, ArrowRight: toRight };
    const step = steps[event.key as keyof typeof steps];
    if (!step) return;
    event.preventDefault();
    const index = options.findIndex((option) => option.value === value) + step;
    // With three options, a step on from the last gives 3 % 3 = 0, the first; a step back from the
    // first gives -1, which `at` takes as the last. Without options the index is NaN and nothing
    // is found.
    const next = options.at(index % options.length);
    if (!next) return;
    onChange(next.value);
    // The buttons stand in the order of the options, so the index fits as long as no label or icon
    // holds a button of its own.
    group.querySelectorAll("button")[options.indexOf(next)]?.focus();
  }

  return (
    <div
      role="radiogroup"
      onKeyDown={moveChoice}
      aria-label={ariaLabel}
      data-testid={testId}
      className={cn(
        "bg-surface-raised relative isolate inline-flex items-center rounded-md p-0.5 text-xs",
        equalWidth && "flex w-full",
        className,
      )}
    >
      {options.map((option) => {
        const isActive = option.value === value;
        return (
          <button
            key={option.value}
            type="button"
            role="radio"
            aria-checked={isActive}
            tabIndex={isActive ? 0 : -1}
            data-testid={testId && `${testId}-option-${option.value}`}
            onClick={() => onChange(option.value)}
            className={cn(
              "relative inline-flex cursor-pointer items-center gap-1.5 rounded px-2 py-0.5 transition-colors motion-reduce:transition-none",
              equalWidth && "flex-1 justify-center",
              isActive ? "text-contrast" : "text-muted hover:text-contrast",
            )}
          >
            {isActive && (
              <span
                ref={highlightRef}
                aria-hidden
                className="bg-interactive-hover absolute inset-0 -z-1 origin-top-left rounded"
              />
            )}
            {option.icon}
            {option.label}
          </button>
        );
      })}
    </div>
  );
}
