const listeners = new WeakMap<Element, () => void>();
let sharedObserver: ResizeObserver | undefined;

/** One observer serves all rows: thousands of them would cost more than they tell. */
export function observeResize(element: Element, onResize: () => void): () => void {
  if (typeof ResizeObserver === "undefined") return () => undefined;
  const observer = (sharedObserver ??= new ResizeObserver((entries) => {
    for (const { target } of entries) listeners.get(target)?.();
  }));
  listeners.set(element, onResize);
  observer.observe(element);
  return () => {
    listeners.delete(element);
    observer.unobserve(element);
  };
}
