import type { LucideIcon } from "lucide-react";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

type IconButtonProps = {
  icon: LucideIcon;
  label: string;
  /** Where it says more than the label, or less. */
  title?: string;
  /** The id of what tells this button from those of other rows. */
  describedBy?: string;
  onClick: () => void;
  isDisabled?: boolean;
  isSpinning?: boolean;
  testId?: string;
};

/** What can be done about the row or the list that it stands beside. */
export function IconButton({
  icon: Icon,
  label,
  title = label,
  describedBy,
  onClick,
  isDisabled = false,
  isSpinning = false,
  testId,
}: IconButtonProps) {
  return (
    <button
      type="button"
      data-testid={testId}
      aria-label={label}
      aria-describedby={describedBy}
      title={title}
      onClick={onClick}
      disabled={isDisabled}
      className={cn(
        formControlMutedIconButtonClassName,
        "size-8 shrink-0 rounded-md disabled:cursor-not-allowed disabled:opacity-40",
      )}
    >
      <Icon
        aria-hidden
        className={cn("size-4", isSpinning && "animate-spin motion-reduce:animate-none")}
      />
    </button>
  );
}
