import {
  type FocusEvent,
  type KeyboardEvent,
  type RefObject,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from "react";
import { focusNearest, giveFocus, markPlace, type Place } from "./pass-focus.ts";
import { focusFirstTabbable, getTabbableElements } from "./tabbable-elements.ts";

type OpenModal = { root: HTMLElement; opener: Opener | null; isElevated: () => boolean };

/** Oldest first. */
const openModals: OpenModal[] = [];

/** The dialog that holds the keyboard: the newest one, unless an elevated one is open. */
function topmostModalRoot(): HTMLElement | undefined {
  return (openModals.findLast((modal) => modal.isElevated()) ?? openModals.at(-1))?.root;
}

export function isTopmostModal(root: HTMLElement | null): boolean {
  return root !== null && root.isConnected && root === topmostModalRoot();
}

/** A dialog that is just being drawn may focus its own content before it is in the list. */
function isInNewModal(element: Element): boolean {
  const modal = element.closest("[aria-modal='true']");
  return modal !== null && !openModals.some(({ root }) => root === modal);
}

type Opener = {
  element: HTMLElement;
  place: Place;
  /** The dialog in which it stands. */
  modal: OpenModal | undefined;
};

/** What has the focus. A menu is gone once something was chosen from it, but not the button that names it. */
function findOpener(): Opener | null {
  const focused = document.activeElement;
  const menuButton = focused?.closest("[role=menu]")?.getAttribute("aria-labelledby");
  const element = menuButton ? document.getElementById(menuButton) : focused;
  if (!(element instanceof HTMLElement) || element === document.body) return null;
  const modal = openModals.findLast(({ root }) => root.contains(element));
  return { element, place: markPlace(element), modal };
}

function returnFocus(root: HTMLElement, opener: Opener | null) {
  // This dialog has taken the place of another one, and gives the focus back for both.
  const modal = opener?.modal;
  if (modal?.opener && !modal.root.isConnected) return returnFocus(root, modal.opener);
  const focused = document.activeElement;
  const hasMovedOn = focused !== null && focused !== document.body && !root.contains(focused);
  if (root.isConnected || hasMovedOn) return;
  if (!opener) {
    const below = topmostModalRoot();
    if (below?.isConnected) focusFirstTabbable(below);
    return;
  }
  const { element, place } = opener;
  // What the dialog has deleted took its button along, but not the list in which that stood.
  if (!element.isConnected) return focusNearest(place);
  giveFocus(element);
  if (document.activeElement === element) return;
  // Some rows show their buttons only while something in them has the focus.
  let row = element.parentElement;
  while (row && getTabbableElements(row).length === 0) row = row.parentElement;
  if (row) focusFirstTabbable(row);
  giveFocus(element);
}

/**
 * Keeps the focus inside a dialog while that is the topmost one, and gives it back afterwards. All
 * three results go on the dialog's root element.
 */
export function useModalFocus({ elevated }: { elevated: boolean }): {
  rootRef: RefObject<HTMLDivElement | null>;
  onFocus: (event: FocusEvent) => void;
  onKeyDown: (event: KeyboardEvent) => void;
} {
  const rootRef = useRef<HTMLDivElement>(null);
  // Taken while rendering: later the dialog's content may have the focus already.
  const [opener] = useState(() => (typeof document === "undefined" ? null : findOpener()));
  /** Events that passed through the dialog's components, so also those of popovers that it opened. */
  const [ownFocusEvents] = useState(() => new WeakSet<Event>());
  const isElevated = useEffectEvent(() => elevated);

  useEffect(() => {
    const root = rootRef.current;
    if (!root) return;
    const modal: OpenModal = { root, opener, isElevated: () => isElevated() };
    openModals.push(modal);
    if (isTopmostModal(root) && !root.contains(document.activeElement)) focusFirstTabbable(root);

    const pullFocusBack = (event: Event) => {
      const isOwn = ownFocusEvents.has(event) || root.contains(event.target as Node);
      const isNew = event.target instanceof Element && isInNewModal(event.target);
      if (isTopmostModal(root) && !isOwn && !isNew) focusFirstTabbable(root);
    };
    window.addEventListener("focusin", pullFocusBack);
    return () => {
      window.removeEventListener("focusin", pullFocusBack);
      openModals.splice(openModals.indexOf(modal), 1);
      returnFocus(root, opener);
    };
  }, [opener, ownFocusEvents]);

  function onKeyDown(event: KeyboardEvent) {
    const root = rootRef.current;
    const isPlainTab = event.key === "Tab" && !event.altKey && !event.ctrlKey && !event.metaKey;
    if (!isPlainTab || event.defaultPrevented || !root || !isTopmostModal(root)) return;
    if (!(event.target instanceof Node) || !root.contains(event.target)) return;

    const controls = getTabbableElements(root);
    const [from, to] = event.shiftKey
      ? [controls[0], controls.at(-1)]
      : [controls.at(-1), controls[0]];
    const focused = document.activeElement;
    if (!to || focused === from || focused === root) {
      event.preventDefault();
      (to ?? root).focus();
      return;
    }
    // From an element that is no tab stop itself, the browser may step out of the dialog.
    setTimeout(() => {
      if (isTopmostModal(root) && !root.contains(document.activeElement)) to.focus();
    });
  }

  return {
    rootRef,
    onFocus: (event) => ownFocusEvents.add(event.nativeEvent),
    onKeyDown,
  };
}
