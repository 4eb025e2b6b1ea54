import { create } from "zustand";

/** Raised by each edit of the agent, so that shown files are read anew. */
export const useFileRevisionStore = create<{ count: number; bump: () => void }>()((set) => ({
  // Browsers keep files over a reload; a count from 0 would bring old ones back.
  count: Date.now(),
  bump: () => set(({ count }) => ({ count: count + 1 })),
}));
