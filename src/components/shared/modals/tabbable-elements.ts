const TABBABLE_CANDIDATES = [
  "a[href]",
  "area[href]",
  "button",
  "input:not([type='hidden'])",
  "select",
  "textarea",
  "iframe",
  "summary",
  "audio[controls]",
  "video[controls]",
  "[contenteditable]:not([contenteditable='false'])",
  "[tabindex]",
].join(",");

/** The controls inside the root that Tab reaches, in their order. */
export function getTabbableElements(root: HTMLElement): HTMLElement[] {
  const reachable = [...root.querySelectorAll<HTMLElement>(TABBABLE_CANDIDATES)].filter(
    (element) =>
      element.tabIndex >= 0 &&
      !element.matches(":disabled, [inert], [inert] *") &&
      isVisible(element),
  );
  return reachable.filter(
    (element) => !isNamedRadio(element) || element === findStop(element, reachable),
  );
}

function isVisible(element: HTMLElement): boolean {
  // Some browsers can't tell. There, everything counts as visible.
  return element.checkVisibility?.({ visibilityProperty: true }) ?? true;
}

function isNamedRadio(element: HTMLElement): element is HTMLInputElement {
  return element instanceof HTMLInputElement && element.type === "radio" && element.name !== "";
}

/** Of a group of radio buttons, Tab reaches only the chosen one, or else the first. */
function findStop(radio: HTMLInputElement, reachable: HTMLElement[]): HTMLInputElement | undefined {
  const group = reachable
    .filter(isNamedRadio)
    .filter((other) => other.name === radio.name && other.form === radio.form);
  return group.find((other) => other.checked) ?? group[0];
}

/** A long dialog still opens at its beginning, although its first control may stand at its end. */
export function focusFirstTabbable(root: HTMLElement): void {
  (getTabbableElements(root)[0] ?? root).focus({ preventScroll: true });
}
