import type { KeyboardEvent, MouseEventHandler } from "react";
import { ResizeHandle } from "./resize-handle.tsx";

type ResizeSeparatorProps = {
  testId: string;
  label: string;
  /** The side of the window at which the panel stands whose width is given. */
  edge: "left" | "right";
  width: number;
  minWidth: number;
  maxWidth: number;
  /** How far an arrow key moves the border, in the unit of the width. */
  keyStep: number;
  isDragging: boolean;
  onMouseDown: MouseEventHandler;
  onResize: (width: number) => void;
};

/** The border of a panel, which the pointer drags and the arrow keys move. */
export function ResizeSeparator({
  testId,
  label,
  edge,
  width,
  minWidth,
  maxWidth,
  keyStep,
  isDragging,
  onMouseDown,
  onResize,
}: ResizeSeparatorProps) {
  function handleKeyDown(event: KeyboardEvent) {
    const outward = edge === "left" ? "ArrowRight" : "ArrowLeft";
    if (event.key !== "ArrowLeft" && event.key !== "ArrowRight") return;
    event.preventDefault();
    onResize(width + (event.key === outward ? keyStep : -keyStep));
  }

  return (
    <div
      role="separator"
      tabIndex={0}
      aria-orientation="vertical"
      aria-label={label}
      aria-valuenow={Math.round(width)}
      aria-valuemin={minWidth}
      aria-valuemax={maxWidth}
      onKeyDown={handleKeyDown}
      className="focus-visible:outline-focus flex focus-visible:outline-2"
    >
      <ResizeHandle testId={testId} isDragging={isDragging} onMouseDown={onMouseDown} />
    </div>
  );
}
