/*
 * Lays a wide invisible grip and a thin line over a border without taking any width. It keeps no
 * state: the parent reacts to the mouse press and passes isDragging back.
 */
import type { MouseEventHandler } from "react";
import { cn } from "#/utils/cn.ts";

/** The grip on the border of a panel whose width can be dragged. */
export function ResizeHandle({
  onMouseDown,
  className,
  isDragging = false,
  testId,
}: {
  onMouseDown: MouseEventHandler;
  className?: string;
  /**
   * Keeps the line coloured when the pointer has left the grip during a drag.
   */
  isDragging?: boolean;
  testId?: string;
}) {
  return (
    <div
      aria-hidden="true"
      data-testid={testId}
      className={cn("relative z-10 w-0 shrink-0 self-stretch", className)}
    >
      <div
        onMouseDown={onMouseDown}
        className="peer absolute inset-y-0 w-3 -translate-x-1/2 cursor-ew-resize rtl:translate-x-1/2"
      />
      <div
        className={cn(
          "peer-hover:bg-contrast pointer-events-none absolute inset-y-0 w-px -translate-x-1/2 transition-colors motion-reduce:transition-none rtl:translate-x-1/2",
          isDragging && "bg-contrast",
        )}
      />
    </div>
  );
}
