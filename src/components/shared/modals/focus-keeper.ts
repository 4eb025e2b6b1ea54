import { useEffect } from "react";
import { focusNearest, giveFocus, markPlace, type Place } from "./pass-focus.ts";

/** The text box that takes its place will have the focus as soon as it can be written in. */
const hasClosedSuccessor = (element: HTMLElement): boolean =>
  element instanceof HTMLTextAreaElement &&
  [...document.querySelectorAll<HTMLTextAreaElement>("textarea:disabled")].some(
    ({ name }) => name === element.name,
  );

/**
 * Passes the focus on when what has it goes away, and gives it back to a button that was disabled only
 * for a while; until then, its dialog has it. Else the keyboard, and with it a screen reader, would
 * begin again at the top of the page. Returns the function that ends this.
 */
export function keepFocus(): () => void {
  let focused: { element: HTMLElement; place: Place } | null = null;
  let wasDisabled = false;
  /** The dialog that has the focus in place of a disabled button. */
  let deputy: HTMLElement | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const isLost = () =>
    document.activeElement === document.body || document.activeElement === deputy;

  function look() {
    timer = undefined;
    if (!focused) return;
    const { element, place } = focused;
    // What has gone while it was disabled doesn't come back.
    const isDisabled = element.isConnected && element.matches(":disabled");
    const holder = document.activeElement;
    if (isDisabled && (holder === document.body || holder === element)) {
      deputy = element.closest("[aria-modal=true]");
      if (deputy) giveFocus(deputy);
    } else if (isLost()) {
      if (!element.isConnected) {
        if (!hasClosedSuccessor(element)) focusNearest(place);
      } else if (wasDisabled && !isDisabled) giveFocus(element);
      // The user has clicked beside it.
      else if (!isDisabled) focused = null;
    }
    wasDisabled = isDisabled;
  }
  // Once all that belongs to the change has happened. A dialog gives the focus back by itself.
  const lookSoon = () => {
    if (focused) timer ??= setTimeout(look);
  };

  const noteFocus = () => {
    const element = document.activeElement;
    if (!(element instanceof HTMLElement) || element === document.body) return;
    if (element === deputy) return;
    deputy = null;
    focused = { element, place: markPlace(element) };
    wasDisabled = false;
  };
  noteFocus();
  // Firefox tells of nothing when an element goes, and no browser when a button is enabled again.
  const observer = new MutationObserver(() => {
    if (isLost() || focused?.element.matches(":disabled")) lookSoon();
  });
  observer.observe(document, { subtree: true, childList: true, attributeFilter: ["disabled"] });
  document.addEventListener("focusin", noteFocus);
  document.addEventListener("focusout", lookSoon);
  return () => {
    observer.disconnect();
    clearTimeout(timer);
    document.removeEventListener("focusin", noteFocus);
    document.removeEventListener("focusout", lookSoon);
  };
}

/** Stands once on the page, beside all that can have the focus. */
export function FocusKeeper() {
  useEffect(keepFocus, []);
  return null;
}
