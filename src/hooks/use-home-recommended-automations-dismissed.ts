import { useSyncExternalStore } from "react";
import { createBrowserFlag } from "#/utils/browser/browser-flag.ts";

const flag = createBrowserFlag("velquin-home-recommended-automations-dismissed");

export const setHomeRecommendedAutomationsDismissed = flag.write;

/** Whether the user no longer wants automations recommended on the home page. */
export function useHomeRecommendedAutomationsDismissed(): boolean {
  return useSyncExternalStore(flag.subscribe, flag.read, () => false);
}
