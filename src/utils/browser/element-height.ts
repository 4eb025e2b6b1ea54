/** The height that was set on the element itself, whatever height it is drawn with. */
export function getElementHeightPx(element: HTMLElement, fallback: number): number {
  const height = Number.parseFloat(element.style.height);
  return Number.isNaN(height) ? fallback : height;
}

export function setElementHeightPx(element: HTMLElement, height: number): void {
  element.style.height = `${height}px`;
}
