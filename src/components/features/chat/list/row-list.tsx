import { useVirtualizer } from "@tanstack/react-virtual";
import {
  type ReactNode,
  type RefObject,
  useCallback,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import type { KeyedRow } from "./build-conversation-rows.ts";

const USUAL_HEIGHT = 120;
const OVERSCAN = 8;
/** So close counts as being at the end. */
const END_REACH_PX = 20;
/** Short conversations are there as a whole, for the browser's search and for selecting. */
const VIRTUAL_FROM = 150;
/** Lower, so that rows which come and go don't switch the list back and forth. */
const VIRTUAL_UNTIL = 130;
/** So many rows aren't drawn even once, to learn their heights. */
const DRAWN_AT_MOST = 400;

type RowHeights = ReadonlyMap<string, number>;
const NO_HEIGHTS: RowHeights = new Map();

/**
 * Heights mean that the list is too long to be drawn as a whole: they are what is known of its rows.
 */
export function useRowHeights(count: number, scrollParent: HTMLElement | null | undefined) {
  const listRef = useRef<HTMLDivElement>(null);
  const [measured, setMeasured] = useState<RowHeights | null>(null);
  if (measured && count < VIRTUAL_UNTIL) setMeasured(null);
  useLayoutEffect(() => {
    const list = listRef.current;
    if (measured || !scrollParent || !list || count < VIRTUAL_FROM) return;
    const drawn = [...list.children] as HTMLElement[];
    setMeasured(new Map(drawn.map((row) => [row.dataset.rowKey ?? "", row.offsetHeight])));
  }, [measured, count, scrollParent]);
  const isTooLong = scrollParent && count > DRAWN_AT_MOST;
  return {
    listRef,
    heights: measured ?? (isTooLong ? NO_HEIGHTS : null),
    /** True already while the rows are measured. */
    isLong: measured !== null || count >= VIRTUAL_FROM,
  };
}

type RowListProps = {
  rows: readonly KeyedRow[];
  /** Of the rows, always the same list until one comes or goes. */
  keys: readonly string[];
  renderRow: (row: KeyedRow, index: number) => ReactNode;
};

/** Draws the rows near the view. */
export function VirtualRowList({
  rows,
  keys,
  renderRow,
  scrollParent,
  heights,
  opensAtStart,
}: RowListProps & {
  scrollParent: HTMLElement;
  heights: RowHeights;
  /** Rather than at its end, where an agent goes on. */
  opensAtStart: boolean;
}) {
  const listRef = useRef<HTMLDivElement>(null);
  const [scrollMargin, setScrollMargin] = useState(0);
  useLayoutEffect(() => {
    const list = listRef.current;
    if (!list) return;
    const distance = list.getBoundingClientRect().top - scrollParent.getBoundingClientRect().top;
    setScrollMargin(Math.round(distance + scrollParent.scrollTop));
  }, [scrollParent, keys]);

  const [usualHeight] = useState(() => {
    const known = [...heights.values()].filter((height) => height > 0);
    const total = known.reduce((sum, height) => sum + height, 0);
    return known.length > 0 ? Math.round(total / known.length) : USUAL_HEIGHT;
  });
  const getItemKey = useCallback((index: number) => keys[index] ?? index, [keys]);
  // Everything that is drawn with its functions is drawn here.
  // oxlint-disable-next-line react/incompatible-library
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scrollParent,
    getItemKey,
    estimateSize: (index) => heights.get(keys[index] ?? "") ?? usualHeight,
    overscan: OVERSCAN,
    initialOffset: () =>
      heights === NO_HEIGHTS && !opensAtStart ? keys.length * usualHeight : scrollParent.scrollTop,
    scrollMargin,
    // Rows that turn out higher than expected don't push the last one out of view.
    anchorTo: "end",
    scrollEndThreshold: END_REACH_PX,
  });
  // Says whether the view follows when a row turns out higher than it was taken for. It must when that
  // moves what the reader sees.
  virtualizer.shouldAdjustScrollPositionOnItemSizeChange = (row, _delta, list) => {
    const viewStart = list.scrollOffset ?? 0;
    const isNew = !list.itemSizeCache.has(row.key);
    // A long text takes several steps to appear, and who scrolls up meets it on the way.
    const isMetFromBelow = list.scrollDirection === "backward" && row.index < rows.length - 1;
    // The rest grows at its end, as an answer does that is being written.
    return isNew || isMetFromBelow ? row.start <= viewStart : row.end <= viewStart;
  };

  return (
    <div ref={listRef} className="relative" style={{ height: virtualizer.getTotalSize() }}>
      {virtualizer.getVirtualItems().map(({ key, index, start }) => {
        const row = rows[index];
        return (
          row && (
            <div
              key={key}
              ref={virtualizer.measureElement}
              data-index={index}
              data-row-key={row.key}
              className="absolute inset-x-0 top-0"
              style={{ transform: `translateY(${start - scrollMargin}px)` }}
            >
              {renderRow(row, index)}
            </div>
          )
        );
      })}
    </div>
  );
}

export function WholeRowList({
  rows,
  renderRow,
  listRef,
}: RowListProps & { listRef: RefObject<HTMLDivElement | null> }) {
  return (
    <div ref={listRef}>
      {rows.map((row, index) => (
        <div key={row.key} data-row-key={row.key}>
          {renderRow(row, index)}
        </div>
      ))}
    </div>
  );
}
