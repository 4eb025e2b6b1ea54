import { type RefObject, useLayoutEffect, useState } from "react";
import { getHorizontalScrollFadeState } from "#/utils/browser/scroll-fade-state.ts";

/**
 * At which sides of the scroller content is hidden, at any time. `content` stands for what the
 * scroller holds: when it changes, the scroller's first child is watched anew.
 */
export function useHorizontalScrollFade(scrollerRef: RefObject<Element | null>, content?: unknown) {
  const [fade, setFade] = useState({ left: false, right: false });
  useLayoutEffect(() => {
    const scroller = scrollerRef.current;
    if (!scroller) return;
    const update = () => {
      const next = getHorizontalScrollFadeState(scroller);
      setFade((current) =>
        current.left === next.left && current.right === next.right ? current : next,
      );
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
