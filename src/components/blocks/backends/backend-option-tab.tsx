import type { ReactNode } from "react";
import { cn } from "#/utils/cn.ts";

type BackendOptionTabProps<Value extends string> = {
  value: Value;
  selectedValue: Value;
  title: string;
  /** For screen readers. */
  description: string;
  icon: ReactNode;
  onSelect: (value: Value) => void;
  panelId: string;
  testId: string;
};

/** One of the ways to connect. Its id is its test id followed by "-tab". */
export function BackendOptionTab<Value extends string>({
  value,
  selectedValue,
  title,
  description,
  icon,
  onSelect,
  panelId,
  testId,
}: BackendOptionTabProps<Value>) {
  const isSelected = value === selectedValue;
  const id = `${testId}-tab`;
  return (
    <button
      type="button"
      role="tab"
      id={id}
      data-testid={testId}
      aria-selected={isSelected}
      aria-controls={panelId}
      aria-describedby={`${id}-description`}
      // The dialog's first control is a link that leads out of the app.
      autoFocus={isSelected}
      onClick={() => onSelect(value)}
      className={cn(
        "transition-control-shell flex min-w-0 cursor-pointer items-center justify-center gap-1.5 border-b-2 px-1 py-2.5 text-sm -outline-offset-2 duration-75 motion-reduce:transition-none max-sm:flex-col max-sm:text-xs",
        isSelected
          ? "border-b-contrast bg-surface-raised text-contrast"
          : "text-muted hover:text-contrast border-b-transparent",
      )}
    >
      <span aria-hidden className="shrink-0">
        {icon}
      </span>
      <span className="max-w-full truncate">{title}</span>
      <span id={`${id}-description`} hidden>
        {description}
      </span>
    </button>
  );
}
