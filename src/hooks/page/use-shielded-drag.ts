import { type MouseEvent as ReactMouseEvent, useEffect, useEffectEvent, useState } from "react";

/** Above everything that a panel shows, so that an embedded page can't swallow the drag. */
const PANEL_DRAG_SHIELD_Z_INDEX = 200;

/** Covers the page for the time of a drag. Returns the function that uncovers it. */
function raiseDragShield(): () => void {
  const shield = document.createElement("div");
  shield.dataset.panelDragShield = "";
  shield.ariaHidden = "true";
  shield.style.cssText = `position: fixed; inset: 0; z-index: ${PANEL_DRAG_SHIELD_Z_INDEX}; cursor: ew-resize`;
  document.body.append(shield);
  document.body.style.cursor = "ew-resize";
  document.body.style.userSelect = "none";
  return () => {
    shield.remove();
    document.body.style.cursor = "";
    document.body.style.userSelect = "";
  };
}

/** Follows the pointer from the press on a panel's grip until the release, wherever that happens. */
export function useShieldedDrag(drag: { onMove: (event: MouseEvent) => void; onEnd: () => void }) {
  const [isDragging, setIsDragging] = useState(false);
  const handleMove = useEffectEvent(drag.onMove);
  const handleEnd = useEffectEvent(drag.onEnd);
  useEffect(() => {
    if (!isDragging) return;
    const lowerDragShield = raiseDragShield();
    const move = (event: MouseEvent) => handleMove(event);
    const finish = () => {
      handleEnd();
      setIsDragging(false);
    };
    document.addEventListener("mousemove", move);
    document.addEventListener("mouseup", finish);
    return () => {
      document.removeEventListener("mousemove", move);
      document.removeEventListener("mouseup", finish);
      lowerDragShield();
    };
  }, [isDragging]);

  function handleMouseDown(event: ReactMouseEvent) {
    event.preventDefault();
    setIsDragging(true);
  }
  return { isDragging, handleMouseDown };
}
