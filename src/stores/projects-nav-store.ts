import { create } from "zustand";
import { persist } from "zustand/middleware";
import * as z from "zod/mini";
import { keepInBrowser } from "./keep-in-browser.ts";

type ProjectsNavState = {
  /** The dialog for a new project is open. */
  isCreating: boolean;
  /** The sidebar's list of projects is folded. */
  sectionCollapsed: boolean;
  /** Where "Back" leads from a project. */
  pathOutsideProject: string;
  openNewProject: () => void;
  closeNewProject: () => void;
  toggleSection: () => void;
  rememberPathOutsideProject: (path: string) => void;
};

export const useProjectsNavStore = create<ProjectsNavState>()(
  persist(
    (set) => ({
      isCreating: false,
      sectionCollapsed: false,
      pathOutsideProject: "/",
      openNewProject: () => set({ isCreating: true }),
      closeNewProject: () => set({ isCreating: false }),
      toggleSection: () => set(({ sectionCollapsed }) => ({ sectionCollapsed: !sectionCollapsed })),
      rememberPathOutsideProject: (pathOutsideProject) => set({ pathOutsideProject }),
    }),
    keepInBrowser("velquin-projects-nav", { sectionCollapsed: z.boolean() }),
  ),
);
