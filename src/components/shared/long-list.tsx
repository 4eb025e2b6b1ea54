import {
  type Key,
  memo,
  type ReactNode,
  useCallback,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { findScroller, isWithinView, watchNearView } from "./near-view.ts";

type LongListProps<Item> = {
  items: readonly Item[];
  getKey: (item: Item) => Key;
  /** Best the same function each time: then only items that changed are drawn anew. */
  renderItem: (item: Item) => ReactNode;
  /** In pixels, until an item has been drawn. */
  estimatedItemHeight: number;
  /** Of an item that is drawn wherever it stands, so that the caller can focus it. */
  keptKey?: Key | undefined;
  /** How many items are drawn together. Fewer where each of them is large. */
  blockSize?: number;
  /** Blocks that are drawn at once, so that React can take its time for it. What else is in sight follows. */
  firstBlocks?: number;
  /** May make it a grid with a number of columns by which blocks can be divided. */
  className?: string;
};

/** What is known of a block: that it is drawn, or how high its items were on average before. */
type BlockState = "drawn" | number;
type BlockStates = ReadonlyMap<number, BlockState>;

const canWatch = typeof IntersectionObserver !== "undefined";

/**
 * Draws only what is near the visible part of the page, also where many lists stand below one another.
 * The rest is left free in blocks, as high as they were when they were last drawn. The item that had
 * the focus last stays, wherever it moves: its title may be half edited, or its menu open.
 */
export function LongList<Item>({
  items,
  getKey,
  renderItem,
  estimatedItemHeight,
  keptKey,
  blockSize = 20,
  firstBlocks = 0,
  className,
}: LongListProps<Item>) {
  const listRef = useRef<HTMLDivElement>(null);
  const [blocks, setBlocks] = useState<BlockStates>(
    () => new Map(Array.from({ length: firstBlocks }, (_, block) => [block, "drawn"])),
  );
  const [heldKey, setHeldKey] = useState<Key | null>(null);

  const drawBlock = useCallback((block: number) => {
    const far = measureFarBlocks(listRef.current);
    setBlocks((current) => new Map([...current, ...far, [block, "drawn"]]));
  }, []);
  useEffect(() => {
    const list = listRef.current;
    if (!list || !canWatch) return undefined;
    return watchNearView(list, {
      onFar() {
        const far = measureFarBlocks(list);
        if (far.size > 0) setBlocks((current) => new Map([...current, ...far]));
      },
    });
  }, []);

  const isKept = (item: Item) => [heldKey, keptKey].includes(getKey(item));
  const children: ReactNode[] = [];
  for (let start = 0; start < items.length; start += blockSize) {
    const block = start / blockSize;
    const blockItems = items.slice(start, start + blockSize);
    const state = blocks.get(block) ?? estimatedItemHeight;
    const isDrawn = !canWatch || state === "drawn" || blockItems.some(isKept);
    if (isDrawn) {
      for (const item of blockItems) {
        const key = getKey(item);
        children.push(
          <div
            key={`item ${key}`}
            data-block={block}
            data-held={key === heldKey || undefined}
            onFocus={() => setHeldKey(key)}
          >
            <DrawnItem item={item} renderItem={renderItem as (item: unknown) => ReactNode} />
          </div>,
        );
      }
    } else {
      children.push(
        <Spacer
          key={`block ${block}`}
          block={block}
          height={state * blockItems.length}
          onNear={drawBlock}
        />,
      );
    }
  }
  return (
    <div ref={listRef} className={className}>
      {children}
    </div>
  );
}

const DrawnItem = memo(function DrawnItem({
  item,
  renderItem,
}: {
  item: unknown;
  renderItem: (item: unknown) => ReactNode;
}) {
  return renderItem(item);
});

type SpacerProps = { block: number; height: number; onNear: (block: number) => void };

function Spacer({ block, height, onNear }: SpacerProps) {
  const ref = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const spacer = ref.current;
    if (!spacer) return undefined;
    // What the user looks at has to be there in the first picture.
    if (isWithinView(spacer.getBoundingClientRect(), findScroller(spacer))) onNear(block);
    return watchNearView(spacer, { onNear: () => onNear(block) });
  }, [block, onNear]);
  return <div ref={ref} aria-hidden style={{ height, gridColumn: "1 / -1" }} />;
}

/** The drawn blocks that the user has left far behind, each with the average height of its items. */
function measureFarBlocks(list: HTMLElement | null): Map<number, number> {
  const extents = new Map<number, { top: number; bottom: number; count: number }>();
  for (const child of list?.children ?? []) {
    if (!(child instanceof HTMLElement) || child.dataset.block === undefined) continue;
    const { top, bottom } = child.getBoundingClientRect();
    const block = Number(child.dataset.block);
    const extent = extents.get(block);
    extents.set(block, { top: extent?.top ?? top, bottom, count: (extent?.count ?? 0) + 1 });
  }
  const far = new Map<number, number>();
  if (!list || extents.size === 0) return far;
  const held = list.querySelector<HTMLElement>(":scope > [data-held]");
  if (held) extents.delete(Number(held.dataset.block));
  const scroller = findScroller(list);
  for (const [block, { top, bottom, count }] of extents) {
    const isHidden = top === bottom;
    if (!isHidden && !isWithinView({ top, bottom }, scroller, 2)) {
      far.set(block, (bottom - top) / count);
    }
  }
  return far;
}
