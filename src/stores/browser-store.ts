import { create } from "zustand";

type BrowserState = {
  url: string;
  /** A data address. */
  screenshotSrc: string;
  setUrl: (url: string) => void;
  setScreenshotSrc: (screenshotSrc: string) => void;
  reset: () => void;
};

const BLANK = { url: "", screenshotSrc: "" };

/** What the agent's browser shows in the open conversation. */
export const useBrowserStore = create<BrowserState>()((set) => ({
  ...BLANK,
  setUrl: (url) => set({ url }),
  setScreenshotSrc: (screenshotSrc) => set({ screenshotSrc }),
  reset: () => set(BLANK),
}));
