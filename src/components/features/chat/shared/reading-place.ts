/** `offset`: from the upper edge of the view. */
export type ReadingPlace = { element: Element; offset: number };

const getTop = (element: Element) => element.getBoundingClientRect().top;

/** The smallest part of a row at the upper edge of the view: a row alone may fill it, and grow inside. */
export function findReadingPlace(container: Element): ReadingPlace {
  const edge = getTop(container);
  const findInView = (elements: Iterable<Element>) =>
    Array.from(elements).find((element) => {
      const { height, bottom } = element.getBoundingClientRect();
      return height > 0 && bottom > edge;
    });
  let element = container;
  let inner = findInView(container.querySelectorAll("[data-row-key]"));
  while (inner) {
    element = inner;
    inner = findInView(element.children);
  }
  return { element, offset: getTop(element) - edge };
}

/** Scrolls as far as the place has moved. One that is gone says nothing. */
export function returnToPlace(container: Element, { element, offset }: ReadingPlace): void {
  if (!element.isConnected) return;
  const distance = getTop(element) - getTop(container) - offset;
  if (Math.abs(distance) >= 1) container.scrollTop += distance;
}
