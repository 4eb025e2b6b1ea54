import { useBrowserStore } from "#/stores/browser-store.ts";
import { useMetricsStore } from "#/stores/metrics-store.ts";

/** For when another conversation opens: these stores hold one at a time. */
export function resetConversationEffects(): void {
  useBrowserStore.getState().reset();
  useMetricsStore.getState().resetMetrics();
}
