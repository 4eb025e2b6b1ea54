import { type RefObject, useLayoutEffect, useState } from "react";
import {
  getHorizontalScrollFadeState,
  getVerticalScrollFadeState,
} from "#/utils/browser/scroll-fade-state.ts";

const SIDES = ["left", "right", "top", "bottom"] as const;

/**
 * At which sides of the scroller content is hidden, at any time. `content` stands for what the
 * scroller holds: when it changes, the scroller's first child is watched anew.
 */
export function useScrollFade(scrollerRef: RefObject<Element | null>, content?: unknown) {
  const [fade, setFade] = useState({ left: false, right: false, top: false, bottom: false });
  useLayoutEffect(() => {
    const scroller = scrollerRef.current;
    if (!scroller) return;
    const update = () => {
      const next = {
        ...getHorizontalScrollFadeState(scroller),
        ...getVerticalScrollFadeState(scroller),
      };
      setFade((current) => (SIDES.every((side) => current[side] === next[side]) ? current : next));
    };
    update();
    scroller.addEventListener("scroll", update, { passive: true });
    const observer = new ResizeObserver(update);
    observer.observe(scroller);
    if (scroller.firstElementChild) observer.observe(scroller.firstElementChild);
    return () => {
      scroller.removeEventListener("scroll", update);
      observer.disconnect();
    };
  }, [scrollerRef, content]);
  return fade;
}
