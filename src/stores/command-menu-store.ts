/*
 * Holds whether the command menu is open, so that components anywhere can open, close or toggle
 * it.
 */
import { create } from "zustand";

type CommandMenuState = {
  isOpen: boolean;
  open: () => void;
  close: () => void;
  toggle: () => void;
};

export const useCommandMenuStore = create<CommandMenuState>()((set) => ({
  isOpen: false,
  open: () => set({ isOpen: true }),
  close: () => set({ isOpen: false }),
  toggle: () => set(({ isOpen }) => ({ isOpen: !isOpen })),
}));
