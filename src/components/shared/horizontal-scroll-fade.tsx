import { type ReactNode, useEffect, useRef } from "react";
import { useDragScroll } from "#/hooks/page/use-drag-scroll.ts";
import { useScrollFade } from "#/hooks/page/use-scroll-fade.ts";
import { isMirrored } from "#/utils/browser/scroll-fade-state.ts";
import { cn } from "#/utils/cn.ts";

export { getHorizontalScrollFadeState as readScrollFadeState } from "#/utils/browser/scroll-fade-state.ts";

/** Turns a vertical wheel along the line. At the scroller's ends the page scrolls on. */
function scrollSideways(event: WheelEvent) {
  const scroller = event.currentTarget;
  if (!(scroller instanceof Element) || Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return;
  const range = scroller.scrollWidth - scroller.clientWidth;
  const current = Math.abs(scroller.scrollLeft);
  const position = Math.max(0, Math.min(range, current + event.deltaY));
  if (Math.abs(position - current) < 1) return;
  event.preventDefault();
  scroller.scrollLeft = isMirrored(scroller) ? -position : position;
}

const FADE_CLASS =
  "pointer-events-none absolute inset-y-0 z-10 w-10 from-[var(--vq-scroll-fade-from,var(--vq-color-base))] to-transparent opacity-0 transition-opacity duration-300 ease-out data-[visible=true]:opacity-100 motion-reduce:transition-none";

type HorizontalScrollFadeProps = {
  children: ReactNode;
  className?: string;
  scrollClassName?: string;
  scrollTestId?: string;
  fadeTestIdPrefix?: string;
  /** Whether the mouse moves it too. */
  draggable?: boolean;
  /** False where the page itself scrolls, which a wheel should go on with. */
  takesWheel?: boolean;
};

/** One line that scrolls sideways, without a scroll bar: a fade shows at which end there is more. */
export function HorizontalScrollFade({
  children,
  className,
  scrollClassName,
  scrollTestId,
  fadeTestIdPrefix = "horizontal-scroll-fade",
  draggable = false,
  takesWheel = draggable,
}: HorizontalScrollFadeProps) {
  const scrollerRef = useRef<HTMLDivElement>(null);
  const fade = useScrollFade(scrollerRef, children);
  const drag = useDragScroll(scrollerRef);

  useEffect(() => {
    const scroller = scrollerRef.current;
    if (!takesWheel || !scroller) return;
    // React's own wheel listeners are passive: they could not keep the page from scrolling.
    scroller.addEventListener("wheel", scrollSideways, { passive: false });
    return () => scroller.removeEventListener("wheel", scrollSideways);
  }, [takesWheel]);

  return (
    <div className={cn("relative min-w-0", className)}>
      <div
        ref={scrollerRef}
        data-testid={scrollTestId}
        // For the keys that scroll. What is drawn along holds buttons, which do the same.
        tabIndex={!draggable && (fade.left || fade.right) ? 0 : undefined}
        className={cn(
          "[scrollbar-width:none] overflow-x-auto",
          draggable && "cursor-grab select-none active:cursor-grabbing",
          scrollClassName,
        )}
        {...(draggable && {
          onMouseDown: drag.handleMouseDown,
          onClickCapture: drag.handleClickCapture,
          onDragStart: drag.handleDragStart,
        })}
      >
        {children}
      </div>
      <div
        aria-hidden="true"
        data-testid={`${fadeTestIdPrefix}-left`}
        data-visible={fade.left}
        className={cn(FADE_CLASS, "left-0 bg-linear-to-r")}
      />
      <div
        aria-hidden="true"
        data-testid={`${fadeTestIdPrefix}-right`}
        data-visible={fade.right}
        className={cn(FADE_CLASS, "right-0 bg-linear-to-l")}
      />
    </div>
  );
}
