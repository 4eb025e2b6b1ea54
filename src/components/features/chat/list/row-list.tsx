import { useVirtualizer } from "@tanstack/react-virtual";
import {
  type ReactNode,
  type Ref,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import type { KeyedRow } from "./use-conversation-rows.ts";

const GAP = 8;
const USUAL_HEIGHT = 120;
const OVERSCAN = 8;
/** Short conversations are there as a whole, for the browser's search and for selecting. */
const VIRTUAL_FROM = 150;
/** Lower, so that rows which come and go don't switch the list back and forth. */
const VIRTUAL_UNTIL = 130;

export type RowListHandle = {
  /** Where the row begins, in a list that draws only what is in view. */
  getRowScrollStart: (key: string) => number | null;
};

type RowListProps = {
  rows: readonly KeyedRow[];
  renderRow: (row: KeyedRow, index: number) => ReactNode;
  scrollParent: HTMLElement | null;
  ref?: Ref<RowListHandle>;
};

type Heights = ReadonlyMap<string, number>;

function VirtualRowList({
  rows,
  renderRow,
  scrollParent,
  heights,
  ref,
}: RowListProps & { scrollParent: HTMLElement; heights: Heights }) {
  const listRef = useRef<HTMLDivElement>(null);
  const [scrollMargin, setScrollMargin] = useState(0);
  useLayoutEffect(() => {
    const list = listRef.current;
    if (!list) return;
    const distance = list.getBoundingClientRect().top - scrollParent.getBoundingClientRect().top;
    setScrollMargin(Math.round(distance + scrollParent.scrollTop));
  }, [scrollParent, rows]);

  const [usualHeight] = useState(() => {
    const known = [...heights.values()].filter((height) => height > 0);
    const total = known.reduce((sum, height) => sum + height, 0);
    return known.length > 0 ? Math.round(total / known.length) : USUAL_HEIGHT;
  });
  // Everything that is drawn with its functions is drawn here.
  // oxlint-disable-next-line react/incompatible-library
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scrollParent,
    getItemKey: (index) => rows[index]?.key ?? index,
    estimateSize: (index) => heights.get(rows[index]?.key ?? "") ?? usualHeight,
    overscan: OVERSCAN,
    gap: GAP,
    initialOffset: () => scrollParent.scrollTop,
    scrollMargin,
  });
  useImperativeHandle(ref, () => ({
    getRowScrollStart(key) {
      const index = rows.findIndex((row) => row.key === key);
      return index < 0 ? null : (virtualizer.getOffsetForIndex(index, "start")?.[0] ?? null);
    },
  }));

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

/** Draws every row of a short list, and of a long one those near the view. */
export function RowList(props: RowListProps) {
  const { rows, renderRow, scrollParent } = props;
  const listRef = useRef<HTMLDivElement>(null);
  /** Of all rows, taken when the list became too long to draw whole. */
  const [heights, setHeights] = useState<Heights | null>(null);

  useLayoutEffect(() => {
    const list = listRef.current;
    if (!heights && scrollParent && list && rows.length >= VIRTUAL_FROM) {
      const drawn = [...list.children] as HTMLElement[];
      setHeights(new Map(drawn.map((row) => [row.dataset.rowKey ?? "", row.offsetHeight])));
    } else if (heights && rows.length < VIRTUAL_UNTIL) {
      setHeights(null);
    }
  }, [heights, rows.length, scrollParent]);

  if (heights && scrollParent) {
    return <VirtualRowList {...props} scrollParent={scrollParent} heights={heights} />;
  }
  return (
    <div ref={listRef} className="flex flex-col gap-2">
      {rows.map((row, index) => (
        <div key={row.key} data-row-key={row.key}>
          {renderRow(row, index)}
        </div>
      ))}
    </div>
  );
}
