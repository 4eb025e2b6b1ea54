/** How far beyond the visible part things are drawn already, in pixels. */
const MARGIN = 800;

/** What the element scrolls in; null for the page itself. */
export function findScroller(element: Element): Element | null {
  for (let parent = element.parentElement; parent; parent = parent.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(parent).overflowY)) return parent;
  }
  return null;
}

type Extent = { top: number; bottom: number };

/** Whether a part of it is in the visible part of its scroller, widened by so many margins. */
export function isWithinView({ top, bottom }: Extent, scroller: Element | null, margins = 0) {
  const view = scroller?.getBoundingClientRect() ?? { top: 0, bottom: window.innerHeight };
  return bottom > view.top - margins * MARGIN && top < view.bottom + margins * MARGIN;
}

type Listeners = { onNear?: () => void; onFar?: () => void };
type Watcher = { watch: (element: Element, listeners: Listeners) => () => void };

/** One for all that scrolls together: an observer for each would cost more than it saves. */
const watchers = new WeakMap<Element, Watcher>();

/** Tells when the element comes near the visible part of its scroller, and when it leaves. */
export function watchNearView(element: Element, listeners: Listeners): () => void {
  const scroller = findScroller(element);
  const key = scroller ?? document.documentElement;
  const watcher = watchers.get(key) ?? createWatcher(scroller);
  watchers.set(key, watcher);
  return watcher.watch(element, listeners);
}

function createWatcher(root: Element | null): Watcher {
  const watched = new Map<Element, Listeners>();
  let waiting: Element[] = [];
  let frame = 0;

  /** One at a time: a jump brings many near at once, and drawing them together would stop the page. */
  function tellNext() {
    frame = 0;
    const next = waiting.shift();
    if (next) watched.get(next)?.onNear?.();
    if (waiting.length > 0) frame = requestAnimationFrame(tellNext);
  }

  const observer = new IntersectionObserver(
    (entries) => {
      const changed = new Set(entries.map(({ target }) => target));
      const middle = window.innerHeight / 2;
      const distance = ({ boundingClientRect: { top, bottom } }: IntersectionObserverEntry) =>
        Math.max(0, top - middle, middle - bottom);
      const near = entries
        .filter(({ isIntersecting, target }) => isIntersecting && watched.get(target)?.onNear)
        .sort((a, b) => distance(a) - distance(b));
      waiting = [
        ...near.map(({ target }) => target),
        ...waiting.filter((element) => !changed.has(element) && watched.has(element)),
      ];
      for (const { isIntersecting, target } of entries) {
        if (!isIntersecting) watched.get(target)?.onFar?.();
      }
      if (!frame) tellNext();
    },
    { root, rootMargin: `${MARGIN}px 0px` },
  );

  return {
    watch(element, listeners) {
      watched.set(element, listeners);
      observer.observe(element);
      return () => {
        watched.delete(element);
        observer.unobserve(element);
      };
    },
  };
}
