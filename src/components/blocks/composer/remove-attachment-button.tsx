/*
 * Draws a small round X button over the top right corner of its positioned parent; unless touch is
 * the primary input, it stays transparent until the surrounding "group" element is hovered or the
 * button has visible focus.
 */
import { X } from "lucide-react";
import { cn } from "#/utils/cn.ts";
import { isTouchPrimaryDevice } from "#/utils/browser/device.ts";

export function RemoveAttachmentButton({
  onClick,
  ariaLabel,
}: {
  onClick: () => void;
  ariaLabel: string;
}) {
  return (
    <button
      type="button"
      aria-label={ariaLabel}
      onClick={onClick}
      className={cn(
        "bg-contrast text-contrast-foreground absolute -top-1.5 -right-1.5 z-10 flex size-5 cursor-pointer items-center justify-center rounded-full transition-opacity",
        !isTouchPrimaryDevice() && "opacity-0 group-hover:opacity-100 focus-visible:opacity-100",
      )}
    >
      <X aria-hidden size={12} />
    </button>
  );
}
