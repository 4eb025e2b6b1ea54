import { type RefObject, useLayoutEffect, useState } from "react";
import { fitItemCount } from "./fit-item-count.ts";
import { observeResize } from "./observe-resize.ts";

type FittingOptions = {
  itemCount: number;
  /** In pixels, between the items. */
  gap: number;
  /** In pixels, of the button that stands for those without room. */
  buttonWidth: number;
};

/**
 * How many items the line has room for. They are the elements with `data-fitting-item`, are all there at
 * first, and are measured once: a line with other items or texts needs another `key`.
 */
export function useFittingItemCount(
  lineRef: RefObject<HTMLElement | null>,
  { itemCount, gap, buttonWidth }: FittingOptions,
): number {
  const [count, setCount] = useState(itemCount);
  useLayoutEffect(() => {
    const line = lineRef.current;
    if (!line) return;
    let widths: number[] | undefined;
    const fit = () => {
      // Hidden lists have no widths. Until there are some, all items stay.
      if (line.clientWidth === 0) return;
      widths ??= [...line.querySelectorAll("[data-fitting-item]")].map(
        (item) => item.getBoundingClientRect().width,
      );
      setCount(fitItemCount(widths, line.clientWidth, { gap, buttonWidth }));
    };
    fit();
    return observeResize(line, fit);
  }, [lineRef, gap, buttonWidth]);
  return count;
}
