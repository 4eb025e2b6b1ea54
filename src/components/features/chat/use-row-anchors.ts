import { type RefObject, useCallback, useEffect, useLayoutEffect, useRef } from "react";
import type { MessagesHandle } from "./list/messages.tsx";

const MAX_ANCHORS = 4;
const MAX_TRIES = 4;

type Anchor = { key: string; offset: number };
type Snapshot = {
  scrollHeight: number;
  scrollTop: number;
  anchors: Anchor[];
  oldestEventId: string | undefined;
};

/** Rows without a box of their own begin where their first child does. */
function getRowTop(row: Element): number {
  const box = row.getBoundingClientRect();
  const [child] = row.children;
  if (box.height > 0 || !child) return box.top;
  return child.getBoundingClientRect().top - parseFloat(getComputedStyle(child).marginTop || "0");
}

const getRows = (container: HTMLElement) =>
  container.querySelectorAll<HTMLElement>("[data-row-key]");

function captureAnchors(container: HTMLElement): Anchor[] {
  const { top } = container.getBoundingClientRect();
  const anchors: Anchor[] = [];
  for (const row of getRows(container)) {
    const offset = getRowTop(row) - top;
    if (offset >= 0) anchors.push({ key: row.dataset.rowKey ?? "", offset });
    if (anchors.length === MAX_ANCHORS) break;
  }
  return anchors;
}

/**
 * Keeps what the reader looks at in its place while older events appear above it. `capture` before
 * they are asked for, `release` when none will come.
 */
export function useRowAnchors({
  scrollRef,
  listRef,
  conversationId,
  oldestEventId,
}: {
  scrollRef: RefObject<HTMLElement | null>;
  listRef: RefObject<MessagesHandle | null>;
  conversationId: string | null;
  oldestEventId: string | undefined;
}) {
  const snapshot = useRef<Snapshot | null>(null);
  const frame = useRef(0);

  const release = useCallback(() => {
    snapshot.current = null;
    cancelAnimationFrame(frame.current);
  }, []);
  useEffect(() => release, [conversationId, release]);

  const capture = useCallback(() => {
    const container = scrollRef.current;
    if (!container) return;
    cancelAnimationFrame(frame.current);
    snapshot.current = {
      scrollHeight: container.scrollHeight,
      scrollTop: container.scrollTop,
      anchors: captureAnchors(container),
      oldestEventId,
    };
  }, [scrollRef, oldestEventId]);

  useLayoutEffect(() => {
    const before = snapshot.current;
    const container = scrollRef.current;
    if (!before || !container || before.oldestEventId === oldestEventId) return;
    snapshot.current = null;
    const growth = container.scrollHeight - before.scrollHeight;
    if (growth > 0) container.scrollTop = before.scrollTop + growth;

    // A long list renders only near the view, so its rows may still have to appear.
    const settle = (tries: number) => {
      const { top } = container.getBoundingClientRect();
      const rows = new Map([...getRows(container)].map((row) => [row.dataset.rowKey, row]));
      for (const { key, offset } of before.anchors) {
        const row = rows.get(key);
        if (!row) continue;
        container.scrollTop += getRowTop(row) - top - offset;
        return;
      }
      if (tries === MAX_TRIES) return;
      for (const { key, offset } of before.anchors) {
        const start = listRef.current?.getRowScrollStart(key) ?? null;
        if (start === null) continue;
        container.scrollTop = Math.max(0, start - offset);
        frame.current = requestAnimationFrame(() => settle(tries + 1));
        return;
      }
    };
    frame.current = requestAnimationFrame(() => settle(1));
  }, [oldestEventId, scrollRef, listRef]);

  /** While older events appear, their place decides, and not the end of the chat. */
  const isHolding = useCallback(() => snapshot.current !== null, []);
  return { capture, release, isHolding };
}
