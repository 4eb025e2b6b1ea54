import { type TouchEvent, useRef } from "react";

/** Nearer to the edge, the browser takes a swipe for "back". */
const EDGE_MARGIN_PX = 24;
/** The part of the element, from its left edge, in which a swipe may start. */
const START_ZONE = 1 / 3;
const MIN_TRAVEL_PX = 56;
const VERTICAL_TOLERANCE_PX = 10;
const MIN_SLOPE = 1.5;

type Point = { clientX: number; clientY: number };
type TrackedTouch = Point & { identifier: number };

const findTouch = (touches: React.TouchList, { identifier }: TrackedTouch) =>
  Array.from(touches).find((touch) => touch.identifier === identifier);

function isSwipe(from: Point, to: Point): boolean {
  const dx = to.clientX - from.clientX;
  return dx >= MIN_TRAVEL_PX && dx >= MIN_SLOPE * Math.abs(to.clientY - from.clientY);
}

function scrollsSideways(element: Element): boolean {
  return (
    element.scrollWidth > element.clientWidth &&
    /^(auto|scroll|overlay)$/.test(getComputedStyle(element).overflowX)
  );
}

/** Whether what lies there does something else with the finger. */
function isTaken(target: Element, root: Element): boolean {
  if (target.closest("input, textarea, select, [contenteditable]:not([contenteditable=false])")) {
    return true;
  }
  for (let element: Element | null = target; element && element !== root;) {
    if (scrollsSideways(element)) return true;
    element = element.parentElement;
  }
  return false;
}

function canStart({ touches, target, currentTarget: root }: TouchEvent): boolean {
  const touch = touches[0];
  // React hands on the events of what is drawn elsewhere, such as a menu.
  if (!touch || touches.length > 1 || !(target instanceof Element) || !root.contains(target)) {
    return false;
  }
  const { left, width } = root.getBoundingClientRect();
  const x = touch.clientX - left;
  return x >= EDGE_MARGIN_PX && x <= width * START_ZONE && !isTaken(target, root);
}

/** Reports once when a finger is drawn to the right over the element that gets the handlers. */
export function useSwipeRightGesture({
  enabled,
  onSwipe,
}: {
  enabled: boolean;
  onSwipe: () => void;
}) {
  const trackedRef = useRef<TrackedTouch | null>(null);
  const forget = () => {
    trackedRef.current = null;
  };

  return {
    onTouchStart(event: TouchEvent) {
      forget();
      const touch = event.touches[0];
      if (!enabled || !touch || !canStart(event)) return;
      // Some browsers go on changing the touch itself.
      const { identifier, clientX, clientY } = touch;
      trackedRef.current = { identifier, clientX, clientY };
    },
    onTouchMove({ touches }: TouchEvent) {
      const start = trackedRef.current;
      if (!start) return;
      const touch = touches.length === 1 && findTouch(touches, start);
      if (!touch) return forget();
      const dx = Math.abs(touch.clientX - start.clientX);
      const dy = Math.abs(touch.clientY - start.clientY);
      const isScrolling = dy > VERTICAL_TOLERANCE_PX && dy >= dx;
      const isDone = isSwipe(start, touch);
      if (isScrolling || isDone) forget();
      if (isDone) onSwipe();
    },
    onTouchEnd({ changedTouches }: TouchEvent) {
      const start = trackedRef.current;
      forget();
      const touch = start && findTouch(changedTouches, start);
      if (touch && isSwipe(start, touch)) onSwipe();
    },
    onTouchCancel: forget,
  };
}
