/*
 * Follows a selection drag that begins in the container with the main mouse button, and pulls the
 * selection's moving end back to the container's start or end once it leaves above or below. Each
 * press creates an AbortController whose signal owns the drag's listeners, so release, cancel,
 * loss of focus, the next press and unmounting all end it the same way.
 */
import { type RefObject, useEffect } from "react";

/** A selection that is dragged out of the chat's top or bottom ends there, and not in the page around it. */
export function useChatSelectionClamp(containerRef: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const container = containerRef.current;
    if (!container) return;
    let drag: AbortController | null = null;

    const begin = (press: MouseEvent) => {
      if (press.button !== 0) return;
      drag?.abort();
      drag = new AbortController();
      const { signal } = drag;
      const end = () => drag?.abort();
      let pointerY = press.clientY;
      let anchor: { node: Node; offset: number } | null = null;
      // Setting the selection raises `selectionchange` again. This flag lets the handler skip that
      // one event instead of answering its own change.
      let isClamping = false;

      const clamp = () => {
        const selection = document.getSelection();
        if (!selection?.anchorNode || !selection.focusNode || selection.isCollapsed) return;
        if (!container.contains(selection.anchorNode)) return;
        // The first anchor seen inside the container is kept for the whole drag. If its node is
        // later removed from the container, the current anchor takes its place below.
        anchor ??= { node: selection.anchorNode, offset: selection.anchorOffset };
        if (container.contains(selection.focusNode)) return;
        const { top, bottom } = container.getBoundingClientRect();
        // For a container from 100 to 500, a pointer at 90 extends the selection to child offset 0
        // and one at 500 to the last child. At 300 the pointer is level with the container, so the
        // selection is left alone.
        if (pointerY >= top && pointerY < bottom) return;
        const start = container.contains(anchor.node)
          ? anchor
          : { node: selection.anchorNode, offset: selection.anchorOffset };
        isClamping = true;
        selection.setBaseAndExtent(
          start.node,
          start.offset,
          container,
          pointerY < top ? 0 : container.childNodes.length,
        );
      };

      const move = (event: PointerEvent) => {
        pointerY = event.clientY;
      };
      const onSelectionChange = () => {
        if (isClamping) isClamping = false;
        else clamp();
      };
      document.addEventListener("pointermove", move, { signal, capture: true });
      document.addEventListener("selectionchange", onSelectionChange, { signal });
      for (const event of ["mouseup", "pointerup", "pointercancel"]) {
        document.addEventListener(event, end, { signal, capture: true });
      }
      window.addEventListener("blur", end, { signal });
    };

    container.addEventListener("mousedown", begin);
    return () => {
      container.removeEventListener("mousedown", begin);
      drag?.abort();
    };
  }, [containerRef]);
}
