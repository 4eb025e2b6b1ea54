import { flushSync } from "react-dom";

type Place = { key: string; top: number };

const findRow = (container: HTMLElement, key: string) =>
  container.querySelector(`[data-row-key="${CSS.escape(key)}"]`);

/** The first row that begins in view. */
function findPlace(container: HTMLElement): Place | null {
  const { top } = container.getBoundingClientRect();
  for (const row of container.querySelectorAll<HTMLElement>("[data-row-key]")) {
    const box = row.getBoundingClientRect();
    if (box.height > 0 && box.top >= top) {
      return { key: row.dataset.rowKey ?? "", top: box.top };
    }
  }
  return null;
}

/** Carries out what puts rows above those in view, which stay where the reader sees them. */
export function keepRowsInPlace(container: HTMLElement, change: () => void): void {
  const place = findPlace(container);
  const { scrollHeight } = container;
  flushSync(change);
  container.scrollTop += container.scrollHeight - scrollHeight;

  const row = place && findRow(container, place.key);
  if (row) container.scrollTop += row.getBoundingClientRect().top - place.top;
}
