import type { ReactNode } from "react";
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
  return (
    <div
      role="radiogroup"
      aria-label={ariaLabel}
      data-testid={testId}
      className={cn(
        "bg-surface-raised inline-flex items-center rounded-md p-0.5 text-xs",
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
            data-testid={testId && `${testId}-option-${option.value}`}
            onClick={() => onChange(option.value)}
            className={cn(
              "inline-flex cursor-pointer items-center gap-1.5 rounded px-2 py-0.5 transition-colors motion-reduce:transition-none",
              equalWidth && "flex-1 justify-center",
              isActive ? "bg-interactive-hover text-contrast" : "text-muted hover:text-contrast",
            )}
          >
            {option.icon}
            {option.label}
          </button>
        );
      })}
    </div>
  );
}
