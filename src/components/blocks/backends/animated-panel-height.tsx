import { type ReactNode, useLayoutEffect, useRef } from "react";

const HEIGHT_PROPERTY = "--add-backend-panel-height";

/** Eases from the height of one content to that of the next. */
export function AnimatedPanelHeight({ children }: { children: ReactNode }) {
  const frameRef = useRef<HTMLDivElement>(null);
  const contentRef = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    const frame = frameRef.current;
    const content = contentRef.current;
    if (!frame || !content) return;
    const measure = () => {
      const height = content.offsetHeight;
      frame.style.setProperty(HEIGHT_PROPERTY, height > 0 ? `${height}px` : null);
    };
    measure();
    if (typeof ResizeObserver === "undefined") return;
    const observer = new ResizeObserver(measure);
    observer.observe(content);
    return () => observer.disconnect();
  }, []);

  return (
    <div
      ref={frameRef}
      data-testid="add-backend-panel-height"
      // The room at the sides is for the focus rings, which would be cut off.
      className="-mx-1 h-[var(--add-backend-panel-height,auto)] overflow-clip px-1 transition-[height] duration-300 ease-in-out motion-reduce:transition-none"
    >
      <div ref={contentRef}>{children}</div>
    </div>
  );
}
