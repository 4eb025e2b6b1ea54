export type TourSide = "top" | "bottom" | "left" | "right";

/** One thing of a page that a tour points at. */
export type SetupTourStop = {
  /** Selectors, separated by commas. The first that finds something counts. */
  anchor: string;
  /** The page on which the anchor is. */
  route?: string;
  /** A click on what this finds inside the anchor leads on. */
  advanceOnClick?: string;
  /** The step of the setup guide whose completion leads on. */
  waitForComplete?: string;
  hideFooter?: boolean;
  /** The rest of the page can be used as well. */
  interactive?: boolean;
  title: string;
  body: string;
  side?: TourSide;
};

export type SetupTour = { stops: readonly SetupTourStop[] };

export type SetupTourLabels = { next: string; previous: string; done: string };

export type SetupTourNavigation = {
  navigate: (path: string) => unknown;
  getCurrentPath: () => string;
};
