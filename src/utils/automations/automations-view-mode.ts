/*
 * Keeps the chosen layout of the automations in local storage; whatever is stored there other than
 * "list" reads as "grid".
 */
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";

export type AutomationViewMode = "grid" | "list";

const KEY = "velquin-automations-view";

export const readAutomationsViewMode = (): AutomationViewMode =>
  readBrowserStorage("localStorage", KEY) === "list" ? "list" : "grid";

export const writeAutomationsViewMode = (mode: AutomationViewMode): void => {
  writeBrowserStorage("localStorage", KEY, mode);
};
