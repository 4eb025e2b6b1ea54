import { useEffect, useRef } from "react";
import { useNavigation } from "#/hooks/page/navigation-context.ts";

/** Whoever writes, answers a dialog or works in a page that only got another address goes on there. */
const ENGAGED = "input, textarea, select, [aria-modal=true], [aria-modal=true] *, main :not(a)";

/** A heading takes the focus only this once: a click on it means nothing. */
function focusHeading(heading: HTMLElement): void {
  heading.tabIndex = -1;
  heading.addEventListener("blur", () => heading.removeAttribute("tabindex"), { once: true });
  heading.focus({ preventScroll: true });
}

/**
 * Takes the keyboard into the page that the user has gone to, and tells a screen reader which it is.
 * A page that begins elsewhere, such as in its text box, has done so already. Returns what gives it up.
 */
function focusNewPage(): (() => void) | undefined {
  const origin = document.activeElement;
  if (!origin || origin.matches(ENGAGED)) return undefined;
  const observer = new MutationObserver(look);
  function look() {
    const heading = document.querySelector<HTMLElement>("main h1");
    if (!heading && document.activeElement === origin) return;
    observer.disconnect();
    if (heading && document.activeElement === origin) focusHeading(heading);
  }
  // The heading may have to wait for what it names.
  observer.observe(document, { subtree: true, childList: true });
  look();
  return () => observer.disconnect();
}

/** Stands once beside the pages. */
export function PageFocus() {
  const { currentPath } = useNavigation();
  const shownPath = useRef(currentPath);
  useEffect(() => {
    if (shownPath.current === currentPath) return undefined;
    shownPath.current = currentPath;
    return focusNewPage();
  }, [currentPath]);
  return null;
}
