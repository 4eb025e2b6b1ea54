/*
 * Holds what the sidebar and the project pages share: whether the dialog for a new project is
 * open, whether the list is folded, and the path to go back to. Only the fold outlives a reload.
 * It is read once when the store is created, and the subscriber at the end writes it back.
 */
import { create } from "zustand";
import { keepFlag, readKeptFlag } from "./kept-flag.ts";

const STORAGE_KEY = "velquin-projects-nav";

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

export const useProjectsNavStore = create<ProjectsNavState>()((set) => ({
  isCreating: false,
  sectionCollapsed: readKeptFlag(STORAGE_KEY, "sectionCollapsed"),
  pathOutsideProject: "/",
  openNewProject: () => set({ isCreating: true }),
  closeNewProject: () => set({ isCreating: false }),
  toggleSection: () => set(({ sectionCollapsed }) => ({ sectionCollapsed: !sectionCollapsed })),
  rememberPathOutsideProject: (pathOutsideProject) => set({ pathOutsideProject }),
}));
useProjectsNavStore.subscribe(({ sectionCollapsed }, before) => {
  // Opening the dialog or remembering a path comes through here too; neither needs a write.
  if (sectionCollapsed !== before.sectionCollapsed) {
    keepFlag(STORAGE_KEY, "sectionCollapsed", sectionCollapsed);
  }
});
