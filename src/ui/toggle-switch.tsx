/*
 * Draws an on/off switch and, around the drawing, a button that makes it work. ToggleSwitch keeps
 * no state: a click calls onToggle, and the picture moves only when the parent passes a new
 * enabled. ToggleSwitchVisual can stand alone inside another control, hidden from screen readers,
 * and is the only one with a size choice.
 */
import { cn } from "#/utils/cn.ts";

/** Only the drawing: the control around it carries the state for screen readers. */
export function ToggleSwitchVisual({
  enabled,
  size = "md",
  className,
}: {
  enabled: boolean;
  size?: "sm" | "md";
  className?: string;
}) {
  // Sizes have to fit those of the thumb. In sm the track is 24px wide with 3px of padding on both
  // sides, which leaves 18px for a thumb of 8px and its 10px of travel.
  const track = {
    sm: cn("h-3.5 w-6 p-[3px]", enabled ? "bg-contrast" : "bg-border"),
    md: cn(
      "h-5.5 w-10 border",
      enabled ? "border-contrast bg-contrast" : "border-border bg-surface-raised",
    ),
  };
  // Translation ignores the text direction while the flex start follows it, so each shift needs
  // its mirrored rtl twin.
  const thumb = {
    sm: cn("size-2", enabled && "translate-x-2.5 rtl:-translate-x-2.5"),
    md: cn(
      "size-4",
      enabled
        ? "translate-x-[21px] rtl:-translate-x-[21px]"
        : "translate-x-0.5 rtl:-translate-x-0.5",
    ),
  };
  return (
    <span
      aria-hidden="true"
      className={cn(
        "inline-flex shrink-0 items-center rounded-full transition-colors duration-200 ease-in-out motion-reduce:transition-none",
        enabled && "forced-colors:bg-[SelectedItem]",
        track[size],
        className,
      )}
    >
      <span
        className={cn(
          "rounded-full transition-transform duration-200 ease-in-out motion-reduce:transition-none",
          enabled
            ? "bg-base-secondary forced-colors:bg-[SelectedItemText]"
            : "bg-muted forced-colors:bg-[ButtonText]",
          thumb[size],
        )}
      />
    </span>
  );
}

export function ToggleSwitch({
  enabled,
  label,
  onToggle,
  disabled = false,
  className,
}: {
  enabled: boolean;
  label: string;
  onToggle: () => void;
  disabled?: boolean;
  className?: string;
}) {
  return (
    <button
      type="button"
      role="switch"
      aria-checked={enabled}
      aria-label={label}
      disabled={disabled}
      onClick={(event) => {
        // The card around it may be a button too.
        event.stopPropagation();
        onToggle();
      }}
      className={cn("inline-flex cursor-pointer rounded-full", className)}
    >
      <ToggleSwitchVisual enabled={enabled} />
    </button>
  );
}
