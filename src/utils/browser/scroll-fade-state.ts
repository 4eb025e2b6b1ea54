/** Positions are fractions of a pixel on some screens: this close to an edge is at the edge. */
const EDGE_TOLERANCE_PX = 1;

function findHiddenEnds(position: number, contentSize: number, visibleSize: number) {
  const hidden = contentSize - visibleSize;
  const overflows = hidden > EDGE_TOLERANCE_PX;
  return {
    start: overflows && position > EDGE_TOLERANCE_PX,
    end: overflows && position < hidden - EDGE_TOLERANCE_PX,
  };
}

/** Where text runs to the left, content begins at the right, and positions count down from 0. */
export const isMirrored = (scroller: Element) => getComputedStyle(scroller).direction === "rtl";

/** At which sides content is hidden. */
export function getHorizontalScrollFadeState(scroller: Element, mirrored = isMirrored(scroller)) {
  const { scrollLeft, scrollWidth, clientWidth } = scroller;
  const { start, end } = findHiddenEnds(Math.abs(scrollLeft), scrollWidth, clientWidth);
  return mirrored ? { left: end, right: start } : { left: start, right: end };
}

export function getVerticalScrollFadeState(scroller: Element) {
  const { start, end } = findHiddenEnds(
    scroller.scrollTop,
    scroller.scrollHeight,
    scroller.clientHeight,
  );
  return { top: start, bottom: end };
}
