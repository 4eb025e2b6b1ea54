import {
  type DragEvent,
  type MouseEvent as ReactMouseEvent,
  type RefObject,
  useEffect,
  useRef,
} from "react";

/** From here on a press is a drag and no longer a click. */
const DRAG_COMMIT_PX = 2;

/** Lets the mouse drag a horizontal scroller. Fingers can do that anyway. */
export function useDragScroll(scrollerRef: RefObject<HTMLElement | null>) {
  const isCommittedRef = useRef(false);
  const stopTrackingRef = useRef(() => {});
  useEffect(() => () => stopTrackingRef.current(), []);

  const handleMouseDown = (event: ReactMouseEvent) => {
    const scroller = scrollerRef.current;
    if (event.button !== 0 || !scroller) return;
    const startX = event.clientX;
    const startScrollLeft = scroller.scrollLeft;
    isCommittedRef.current = false;

    const move = (moveEvent: MouseEvent) => {
      // Released where the page did not see it.
      if ((moveEvent.buttons & 1) === 0) {
        stopTrackingRef.current();
        isCommittedRef.current = false;
        return;
      }
      const distance = moveEvent.clientX - startX;
      isCommittedRef.current ||= Math.abs(distance) >= DRAG_COMMIT_PX;
      if (!isCommittedRef.current) return;
      moveEvent.preventDefault();
      scroller.scrollLeft = startScrollLeft - distance;
    };
    const release = () => {
      stopTrackingRef.current();
      // The click of this release comes first.
      setTimeout(() => {
        isCommittedRef.current = false;
      });
    };
    stopTrackingRef.current();
    document.addEventListener("mousemove", move);
    document.addEventListener("mouseup", release);
    stopTrackingRef.current = () => {
      document.removeEventListener("mousemove", move);
      document.removeEventListener("mouseup", release);
    };
  };

  /** For the capture phase: the click that ends a drag must reach nothing inside. */
  const handleClickCapture = (event: ReactMouseEvent) => {
    if (!isCommittedRef.current) return;
    isCommittedRef.current = false;
    event.preventDefault();
    event.stopPropagation();
  };

  /** The browser would drag links and pictures away. */
  const handleDragStart = (event: DragEvent) => event.preventDefault();

  return { handleMouseDown, handleClickCapture, handleDragStart };
}
