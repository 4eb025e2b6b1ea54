import { useEffect, useSyncExternalStore } from "react";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { createBrowserFlag } from "#/utils/browser/browser-flag.ts";

const customizeVisited = createBrowserFlag("velquin-checklist-customize-visited");

/** Whether the user chooses and changes agents there. */
const isCustomizeAgentPath = (path: string): boolean => /^\/agents(\/|$)/.test(path);

/** Remembers the first visit to the pages that change agents, also while no checklist can be seen. */
export function useRememberCustomizeVisit(): void {
  const { currentPath } = useNavigation();
  useEffect(() => {
    if (isCustomizeAgentPath(currentPath)) customizeVisited.write(true);
  }, [currentPath]);
}

export const useHasVisitedCustomize = (): boolean =>
  useSyncExternalStore(customizeVisited.subscribe, customizeVisited.read);
