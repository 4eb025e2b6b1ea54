/** `offset`: from the upper edge of the view. */
export type ReadingPlace = { element: Element; offset: number };

const getTop = (element: Element) => element.getBoundingClientRect().top;

/** The smallest thing at the upper edge of the view: a paragraph, say, of an answer that fills it. */
export function findReadingPlace(container: Element): ReadingPlace {
  const edge = getTop(container);
  const reachesView = (element: Element) => {
    const { height, bottom } = element.getBoundingClientRect();
    return height > 0 && bottom > edge;
  };
  let element = container;
  let inner: Element | undefined = container;
  while (inner) {
    element = inner;
    const isWhole = element !== container && getTop(element) >= edge;
    inner = isWhole ? undefined : Array.from(element.children).find(reachesView);
  }
  return { element, offset: getTop(element) - edge };
}

/** Scrolls as far as the place has moved. One that is gone says nothing. */
export function returnToPlace(container: Element, { element, offset }: ReadingPlace): void {
  if (!element.isConnected) return;
  const distance = getTop(element) - getTop(container) - offset;
  if (Math.abs(distance) >= 1) container.scrollTop += distance;
}
