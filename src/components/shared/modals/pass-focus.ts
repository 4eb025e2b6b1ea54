import { isTouchPrimaryDevice } from "#/utils/browser/device.ts";
import { getTabbableElements } from "./tabbable-elements.ts";

/** Whoever works in one of these doesn't want to be taken out of it. */
const AREAS = "main, nav, [role=dialog]";

/** Who has done something to a card or an entry stays there. The last are lists that draw only what is near. */
const LISTS = "article, ul, ol, [role=list], :has(> [data-block])";

/**
 * Bears this mark: a part whose controls are all there for one field, to which the user goes back. The
 * mark names a field that stands elsewhere.
 */
const SERVING = "[data-serves-field]";
const FIELDS = "textarea:enabled, [role=combobox]:enabled";

function findServedField(part: Element | null): HTMLElement | null {
  const serving = part?.closest<HTMLElement>(SERVING);
  const name = serving?.dataset.servesField;
  if (name) return document.querySelector<HTMLElement>(`textarea[name=${name}]:enabled`);
  return serving?.querySelector<HTMLElement>(FIELDS) ?? null;
}

export type Place = { range: Range; address: string };

/** Where the element stands. The browser keeps it right when the element goes, and what is around it. */
export function markPlace(element: Element): Place {
  const range = document.createRange();
  range.setStartBefore(element);
  range.collapse(true);
  return { range, address: location.pathname };
}

let isReturning = false;

/** For what opens when the user comes to it: this time, the focus has come by itself. */
export const isFocusReturning = (): boolean => isReturning;

export function giveFocus(element: HTMLElement): void {
  isReturning = true;
  element.focus({ preventScroll: true });
  isReturning = false;
}

function findNearest({ range, address }: Place): HTMLElement | undefined {
  const { startContainer } = range;
  let part = startContainer instanceof Element ? startContainer : startContainer.parentElement;
  // Another page knows best where the user begins there, and may still be loading that.
  if (address !== location.pathname && part?.closest("main")) return undefined;
  const servedField = findServedField(part);
  if (servedField) return servedField;
  while (part instanceof HTMLElement && part !== document.body) {
    const stops = getTabbableElements(part);
    const next = stops.find((stop) => range.comparePoint(stop, 0) > 0);
    const isArea = part.matches(AREAS);
    if (next || isArea || (stops.length > 0 && part.matches(LISTS))) return next ?? stops.at(-1);
    part = part.parentElement;
  }
}

/** Focuses what follows the place in its area. In a list, the entry before it comes first. */
export function focusNearest(place: Place): void {
  const nearest = findNearest(place);
  // On a phone, the keyboard would come up.
  const isUnasked = nearest?.matches("input, textarea") && isTouchPrimaryDevice();
  if (nearest && !isUnasked) giveFocus(nearest);
}
