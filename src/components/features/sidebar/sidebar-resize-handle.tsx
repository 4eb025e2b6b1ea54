/*
 * Turns the rail's border into a separator that can have the focus and tells its width and limits
 * to assistive technology. It keeps no width of its own: drags are reported through onMouseDown,
 * key presses through onResize, and the new width comes back as a prop.
 */
import type { KeyboardEvent, MouseEventHandler } from "react";
import { useTranslation } from "react-i18next";
import { ResizeHandle } from "#/components/shared/resize-handle.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

const KEY_STEP = 20;

type SidebarResizeHandleProps = {
  /** The side of the window at which the rail stands. */
  edge: "left" | "right";
  width: number;
  minWidth: number;
  maxWidth: number;
  isDragging: boolean;
  onMouseDown: MouseEventHandler;
  onResize: (width: number) => void;
};

/** The rail's outer border, which the pointer drags and the arrow keys move. */
export function SidebarResizeHandle({
  edge,
  width,
  minWidth,
  maxWidth,
  isDragging,
  onMouseDown,
  onResize,
}: SidebarResizeHandleProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);

  function handleKeyDown(event: KeyboardEvent) {
    const outward = edge === "left" ? "ArrowRight" : "ArrowLeft";
    if (event.key !== "ArrowLeft" && event.key !== "ArrowRight") return;
    // Keeps the arrow keys from scrolling the page as well; other keys have returned above and act
    // as usual.
    event.preventDefault();
    // Moving away from the rail's edge widens it: at the left edge with a width of 300, ArrowRight
    // asks for 320 and ArrowLeft for 280. The receiver gets the plain sum, as the limits are only
    // announced here.
    onResize(width + (event.key === outward ? KEY_STEP : -KEY_STEP));
  }

  return (
    <div
      role="separator"
      tabIndex={0}
      aria-orientation="vertical"
      aria-label={t(I18nKey.SIDEBAR$NAVIGATION_LABEL)}
      aria-valuenow={width}
      aria-valuemin={minWidth}
      aria-valuemax={maxWidth}
      onKeyDown={handleKeyDown}
      className="focus-visible:outline-focus flex focus-visible:outline-2"
    >
      <ResizeHandle
        testId="sidebar-resize-handle"
        isDragging={isDragging}
        onMouseDown={onMouseDown}
      />
    </div>
  );
}
