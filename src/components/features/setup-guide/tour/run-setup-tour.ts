import { create } from "zustand";
import { subscribeSuperAdminSetupStep } from "#/utils/setup-guide/setup-step-event.ts";
import type {
  SetupTour,
  SetupTourLabels,
  SetupTourNavigation,
  SetupTourStop,
  TourSide,
} from "./setup-tour.ts";
import {
  chooseTourPopoverSide,
  findTourAnchor,
  isBehindDialog,
  resolveTourStop,
} from "./tour-anchor.ts";

const START_TIMEOUT_MS = 5000;
/** The user may take a while to do what makes the next anchor appear. */
const ADVANCE_TIMEOUT_MS = 60_000;
/** The guide's panel comes back when the next anchor takes longer. */
const PANEL_RETURN_DELAY_MS = 1000;
/** Lets the page act first. */
const CLICK_ADVANCE_DELAY_MS = 280;
const COMPLETION_ADVANCE_DELAY_MS = 80;

type Place = { index: number; anchor: HTMLElement };

export type ShownTourStop = {
  stop: SetupTourStop;
  anchor: HTMLElement;
  side: TourSide;
  /** Counted from 1. */
  position: number;
  total: number;
  labels: SetupTourLabels;
  /** Absent where another way leads on, or none leads back. */
  onNext?: () => void;
  onBack?: () => void;
  onClose: () => void;
};

type SetupTourState = {
  /** Also for the first moment in which the next stop is awaited. */
  isActive: boolean;
  shown: ShownTourStop | null;
};

const IDLE: SetupTourState = { isActive: false, shown: null };

export const useSetupTourStore = create<SetupTourState>()(() => IDLE);

/** Of the newest tour, the only one that may change the page. */
let running: AbortController | null = null;

/** Ends whatever tour runs. */
export function teardownSetupTour(): void {
  running?.abort();
  running = null;
  useSetupTourStore.setState(IDLE);
}

/** Usually the first stop; where a dialog is open already, the first one inside of that. */
async function findStart(
  { stops }: SetupTour,
  navigation: SetupTourNavigation,
  signal: AbortSignal,
): Promise<Place | null> {
  const [first] = stops;
  const anchor = first && (await resolveTourStop(first, navigation, START_TIMEOUT_MS, signal));
  if (!anchor) return null;
  if (!isBehindDialog(anchor)) return { index: 0, anchor };
  for (const [index, stop] of stops.entries()) {
    const other = findTourAnchor(stop.anchor);
    if (other && !isBehindDialog(other)) return { index, anchor: other };
  }
  return null;
}

/** Gives the index of the stop to go to, which need not exist, or null when the tour is over. */
function showStop(
  { stops }: SetupTour,
  { index, anchor }: Place,
  labels: SetupTourLabels,
  signal: AbortSignal,
): Promise<number | null> {
  const stop = stops[index];
  if (!stop) return Promise.resolve(null);
  return new Promise((resolve) => {
    const leaving = new AbortController();
    const untilLeft = { signal: leaving.signal };
    function leave(target: number | null, delay = 0) {
      leaving.abort();
      setTimeout(resolve, delay, target);
    }
    signal.addEventListener("abort", () => leave(null), untilLeft);

    if (stop.advanceOnClick) {
      const { advanceOnClick } = stop;
      const handleClick = ({ target }: MouseEvent) => {
        const isMeant = target instanceof Element && target.closest(advanceOnClick);
        if (isMeant) leave(index + 1, CLICK_ADVANCE_DELAY_MS);
      };
      anchor.addEventListener("click", handleClick, untilLeft);
    }

    const awaited = stops.findIndex(({ waitForComplete }) => waitForComplete !== undefined);
    const unsubscribe = subscribeSuperAdminSetupStep((id) => {
      const isMeant = index <= awaited && id === stops[awaited]?.waitForComplete;
      if (isMeant) leave(awaited + 1, COMPLETION_ADVANCE_DELAY_MS);
    });
    leaving.signal.addEventListener("abort", unsubscribe);

    // For example a dialog that has been closed.
    const observer = new MutationObserver(() => {
      if (!anchor.isConnected) leave(null);
    });
    observer.observe(document.body, { childList: true, subtree: true });
    leaving.signal.addEventListener("abort", () => observer.disconnect());

    const last = stops[index - 1];
    const lastAnchor = last && findTourAnchor(last.anchor);
    const canGoBack = last !== undefined && !(lastAnchor && isBehindDialog(lastAnchor));
    const leadsOnByItself = stop.waitForComplete ?? stop.advanceOnClick;
    useSetupTourStore.setState({
      isActive: true,
      shown: {
        stop,
        anchor,
        side: chooseTourPopoverSide(anchor.getBoundingClientRect(), stop.side),
        position: index + 1,
        total: stops.length,
        labels,
        onNext: leadsOnByItself ? undefined : () => leave(index + 1),
        onBack: canGoBack ? () => leave(index - 1) : undefined,
        onClose: () => leave(null),
      },
    });
  });
}

/** Waits, out of the user's way, until the next stop can be shown. */
async function reachStop(
  { stops }: SetupTour,
  index: number,
  limitMs: number,
  navigation: SetupTourNavigation,
  signal: AbortSignal,
): Promise<Place | null> {
  const stop = stops[index];
  if (!stop) return null;
  useSetupTourStore.setState({ shown: null });
  const panelReturn = setTimeout(() => {
    if (!signal.aborted) useSetupTourStore.setState({ isActive: false });
  }, PANEL_RETURN_DELAY_MS);
  const anchor = await resolveTourStop(stop, navigation, limitMs, signal);
  clearTimeout(panelReturn);
  return anchor && { index, anchor };
}

/**
 * Leads the user over the app's own pages, from stop to stop. Resolves when the tour is over; one
 * whose next stop never appears ends quietly.
 */
export async function runSetupTour(
  tour: SetupTour,
  navigation: SetupTourNavigation,
  labels: SetupTourLabels,
): Promise<void> {
  teardownSetupTour();
  const run = new AbortController();
  const { signal } = run;
  running = run;
  let place = await findStart(tour, navigation, signal);
  while (place && !signal.aborted) {
    const { index } = place;
    const target = await showStop(tour, place, labels, signal);
    if (target === null || signal.aborted) break;
    const limitMs = target > index ? ADVANCE_TIMEOUT_MS : START_TIMEOUT_MS;
    place = await reachStop(tour, target, limitMs, navigation, signal);
  }
  if (running === run) teardownSetupTour();
}
