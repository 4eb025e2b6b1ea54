import { create } from "zustand";
import type { RegisteredExtensionPage } from "#/types/tavrel-extension-context.ts";

type ExtensionPagesState = {
  /** Of all apps that run on the active backend. */
  pages: readonly RegisteredExtensionPage[];
  /** There may soon be more pages. */
  isStarting: boolean;
  /** Why an app doesn't run, by its name. */
  errors: Readonly<Record<string, string>>;
  /** Rises when the user wants the apps to be started anew. */
  attempt: number;
};

/** What the running apps have added to the window. */
export const useExtensionPagesStore = create<ExtensionPagesState>()(() => ({
  pages: [],
  isStarting: true,
  errors: {},
  attempt: 0,
}));
