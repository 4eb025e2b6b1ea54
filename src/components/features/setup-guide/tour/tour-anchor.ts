import type { SetupTourNavigation, SetupTourStop, TourSide } from "./setup-tour.ts";

const LOOKUP_INTERVAL_MS = 100;
/** A page needs a moment to take the place of the last one, which may hold the same anchor. */
const PAUSE_AFTER_NAVIGATION_MS = 400;

const pause = (delay: number) => new Promise((resolve) => setTimeout(resolve, delay));

export function findTourAnchor(anchor: string): HTMLElement | null {
  for (const selector of anchor.split(",")) {
    const element = document.querySelector<HTMLElement>(selector.trim());
    if (element) return element;
  }
  return null;
}

/** Goes to the stop's page, and gives its anchor as soon as that is there. Null after the limit. */
export async function resolveTourStop(
  { anchor, route }: SetupTourStop,
  { navigate, getCurrentPath }: SetupTourNavigation,
  limitMs: number,
  signal: AbortSignal,
): Promise<HTMLElement | null> {
  if (route !== undefined && route !== getCurrentPath()) {
    await navigate(route);
    await pause(PAUSE_AFTER_NAVIGATION_MS);
  }
  for (let waited = 0; waited < limitMs && !signal.aborted; waited += LOOKUP_INTERVAL_MS) {
    const element = findTourAnchor(anchor);
    if (element) {
      element.scrollIntoView({ block: "nearest", inline: "nearest" });
      return element;
    }
    await pause(LOOKUP_INTERVAL_MS);
  }
  return null;
}

/** Whether an open dialog keeps the user from it. */
export function isBehindDialog(element: Element): boolean {
  const dialogs = [...document.querySelectorAll("[aria-modal='true']")];
  return dialogs.length > 0 && !dialogs.some((dialog) => dialog.contains(element));
}

/** What the popover needs on either side, and above or below. */
const SIDE_ROOM_PX = 340;
const VERTICAL_ROOM_PX = 220;

type Box = Pick<DOMRect, "top" | "bottom" | "left" | "right">;

/** The wanted side if that is beside the anchor and there is room, else wherever there is. */
export function chooseTourPopoverSide(box: Box, wanted: TourSide = "bottom"): TourSide {
  const { innerWidth, innerHeight } = window;
  if (wanted === "right" && innerWidth - box.right > SIDE_ROOM_PX) return "right";
  if (wanted === "left" && box.left > SIDE_ROOM_PX) return "left";
  if (innerHeight - box.bottom > VERTICAL_ROOM_PX) return "bottom";
  return box.top > VERTICAL_ROOM_PX ? "top" : wanted;
}
